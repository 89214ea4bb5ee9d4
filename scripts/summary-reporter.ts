import type { Reporter, TestModule } from 'vitest/node'

/**
 * Prints one line with the number of passed and failed tests at the end, for readers who don't know Vitest.
 */
export default class SummaryReporter implements Reporter {
  onTestRunEnd(modules: readonly TestModule[], errors: readonly unknown[]): void {
    const tests = modules.flatMap((module) => [...module.children.allTests()])
    const count = (state: string) => tests.filter((test) => test.result().state === state).length
    const brokenFiles = modules.filter((module) => module.errors().length > 0).length
    console.log(`\n${count('passed')} passed, ${count('failed') + brokenFiles + errors.length} failed`)
  }
}
