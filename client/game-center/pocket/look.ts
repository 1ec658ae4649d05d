/** The package's own styles: they come and go with the game. */
export const look = `
.pocket { position: relative; display: grid; grid-template: minmax(0, 1fr) auto auto / minmax(0, 1fr); height: 100%; min-height: 0; outline: 0; touch-action: manipulation; user-select: none }
.pocket > canvas { place-self: center; width: 100%; max-height: 100%; aspect-ratio: 2; object-fit: contain; image-rendering: pixelated; min-height: 0 }
.pocket .bar { display: flex; flex-wrap: wrap; align-items: center; justify-content: center; gap: 6px; padding: 10px }
.pocket .bar button { min-height: 32px; padding: 5px 12px; font-size: 13px }
.pocket kbd { opacity: .7; font: 450 11px/16px ui-monospace, monospace }
.pocket .menu { position: absolute; inset: auto 10px 56px; max-height: calc(100% - 66px); overflow: auto; width: min(420px, 100% - 20px); margin: auto; padding: 16px; border: 1px solid rgb(128 140 200 / .25); border-radius: 14px; background: var(--panel-solid, #14182b); box-shadow: 0 12px 32px -6px rgb(0 0 0 / .6) }
.pocket .menu h3 { margin: 14px 0 6px }
.pocket .menu h3:first-child { margin-top: 0 }
.pocket .menu label { display: flex; gap: 10px; align-items: center; min-height: 34px; color: inherit; font-size: 13px }
.pocket .menu p { font-size: 13px; opacity: .8 }
.pocket .words { position: absolute; inset: 0 0 56px; display: grid; place-content: center; justify-items: center; gap: 12px; padding: 20px; text-align: center; background: rgb(8 9 15 / .78); color: #eef1ff }
.pocket .pad { display: none; grid-template-columns: 1fr 1fr; gap: 8px; padding: 0 18px 14px; touch-action: none; -webkit-touch-callout: none }
.pocket .pad > div { position: relative; height: 130px }
.pocket .pad > .left { display: flex }
.pocket .pad > .center { order: 1; grid-column: 1 / -1; justify-self: center; width: 130px; height: 36px }
.pocket .pad > .right { justify-self: end; width: 130px }
.pocket .pad button { position: absolute; display: grid; place-items: center; padding: 0; color: #eef1ff; background: rgb(160 170 230 / .2); border: 1px solid rgb(160 170 230 / .35) }
.pocket .pad button:active { background: rgb(160 170 230 / .45) }
.pocket .pad .round { width: 48px; height: 48px; border-radius: 50%; font-weight: 700 }
.pocket .pad .block { width: 62px; min-height: 34px; height: 34px; border-radius: 10px }
.pocket .dpad { width: 126px; height: 126px; border-radius: 30px; background: linear-gradient(90deg, #0000 33%, rgb(160 170 230 / .3) 33% 67%, #0000 67%), linear-gradient(#0000 33%, rgb(160 170 230 / .3) 33% 67%, #0000 67%); touch-action: none }
@media (pointer: coarse) { .pocket .pad { display: grid } .pocket kbd { display: none } }
@media (max-width: 600px) { .pocket .bar { gap: 4px; padding: 8px 4px } .pocket .bar button { padding: 5px 8px; font-size: 12px } }
`
