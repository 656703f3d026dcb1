import { DefaultReporter, type TestCase, type TestModule, type TestSpecification, type TestSuite } from "vitest/node";

/** How often to print the names of the running test files, so that a hanging one can be found. */
const STATUS_INTERVAL_MS = 60_000;

/**
 * Vitest's default reporter, which also counts the finished files and prints each error as it happens. A terminal shows
 * the running files below the log; elsewhere they are printed once a minute.
 */
export default class TestReporter extends DefaultReporter {
  private total = 0;
  private finished = 0;
  private readonly running = new Map<string, TestModule>();
  private statusTimer: NodeJS.Timeout | undefined;

  override onTestRunStart(specifications: readonly TestSpecification[]): void {
    super.onTestRunStart(specifications);
    this.total = specifications.length;
    this.finished = 0;
    this.running.clear();
    if (!this.isTTY) this.statusTimer = setInterval(() => this.printStatus(), STATUS_INTERVAL_MS).unref();
  }

  override onTestRunEnd(...result: Parameters<DefaultReporter["onTestRunEnd"]>): void {
    clearInterval(this.statusTimer);
    super.onTestRunEnd(...result);
  }

  override onTestModuleQueued(module: TestModule): void {
    this.running.set(module.id, module);
    super.onTestModuleQueued(module);
  }

  /** Uses the collected module instead of the queued one, which has no tests. */
  override onTestModuleCollected(module: TestModule): void {
    this.running.set(module.id, module);
    super.onTestModuleCollected(module);
  }

  override onTestCaseResult(test: TestCase): void {
    super.onTestCaseResult(test);
    this.printErrors(test, test.result().errors);
  }

  /** Reports the errors of a suite's hooks. */
  override onTestSuiteResult(suite: TestSuite): void {
    super.onTestSuiteResult(suite);
    this.printErrors(suite, suite.errors());
  }

  override onTestModuleEnd(module: TestModule): void {
    this.running.delete(module.id);
    this.finished++;
    this.printErrors(module, module.errors());
    super.onTestModuleEnd(module);
  }

  protected override getEntityPrefix(entity: TestCase | TestModule | TestSuite): string {
    const prefix = super.getEntityPrefix(entity);
    if (entity.type !== "module") return prefix;
    return `[${String(this.finished).padStart(String(this.total).length)}/${this.total}] ${prefix}`;
  }

  private printErrors({ id, project }: TestCase | TestModule | TestSuite, errors: readonly unknown[] = []): void {
    const task = this.ctx.state.idMap.get(id);
    for (const error of errors) {
      this.error(`\nFAILED ${task && this.getFullName(task, " > ")}`);
      this.ctx.logger.printError(error, { project, task });
    }
  }

  private printStatus(): void {
    const minutes = Math.round((performance.now() - this.start) / 60_000);
    const files = [...this.running.values()].map((module) => {
      const tests = [...module.children.allTests()];
      const done = tests.filter((test) => test.result().state !== "pending").length;
      return `${module.relativeModuleId} (${done} of ${tests.length} tests)`;
    });
    this.log(`${minutes} min: ${this.finished} of ${this.total} files done. Running: ${files.join(", ")}`);
  }
}
