/** What a world does by itself: regularly, or once after a while. */
import type { SrvErr } from './faults.ts'

type Work = () => void | Promise<void>

interface Job {
  name: string
  work: Work
  timer: NodeJS.Timeout
  running?: Promise<void>
}

export interface Jobs {
  /** Does the work again and again, never while it is still at it. */
  every(name: string, ms: number, work: Work): void
  /** Does the work once, later. */
  after(name: string, ms: number, work: Work): void
  /** Does all work of that name now, as tests do instead of waiting. */
  run(name: string): Promise<void>
  endJobs(): Promise<void>
}

export function openJobs(srvErr: SrvErr): Jobs {
  const jobs = new Set<Job>()

  async function guarded({ name, work }: Job) {
    try {
      await work()
    } catch (error) {
      srvErr(name, error)
    }
  }

  function start(job: Job) {
    job.running ??= guarded(job).finally(() => {
      job.running = undefined
    })
    return job.running
  }

  return {
    every(name, ms, work) {
      const job: Job = { name, work, timer: setInterval(() => start(job), ms).unref() }
      jobs.add(job)
    },
    after(name, ms, work) {
      // Run by name before its time, it has nothing left to do then.
      const once = () => (jobs.delete(job) ? work() : undefined)
      const job: Job = { name, work: once, timer: setTimeout(() => start(job), ms).unref() }
      jobs.add(job)
    },
    async run(name) {
      const named = [...jobs].filter((job) => job.name === name)
      if (!named.length) throw new Error(`No work is called ${name}`)
      await Promise.all(named.map(start))
    },
    async endJobs() {
      for (const { timer } of jobs) clearTimeout(timer)
      await Promise.all([...jobs].map(({ running }) => running))
      jobs.clear()
    },
  }
}
