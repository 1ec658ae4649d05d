/** Labels whose signs have no line icon elsewhere in the page. */
import { Play, Undo2, Worm } from 'lucide'
import { label } from '../page/words.ts'

export const playLabel = (words: string) => label(`▶ ${words}`, Play)
export const undoLabel = (words: string) => label(`↩ ${words}`, Undo2)
export const snakeLabel = (words: string) => label(`🐍 ${words}`, Worm)
