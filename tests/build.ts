/** Builds an installation for the journeys, in a folder of its own, before the first of them runs. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import type { TestProject } from 'vitest/node'
import { build } from '../scripts/build.js'

declare module 'vitest' {
  export interface ProvidedContext {
    installation: string
  }
}

export default async function setup(project: TestProject) {
  const folder = mkdtempSync(`${tmpdir()}/brimlake-build-`)
  await build(folder, { samples: true })
  project.provide('installation', folder)
  return () => rmSync(folder, { recursive: true, force: true })
}
