import type { Step } from "./grammar";

/** Steps that are taken together. */
export type Task = readonly Step[];

interface Errand {
  readonly tasks: Task[];
  isBegun: boolean;
}

/**
 * What the messages of a turn still ask for. A message that comes in the middle of some work goes before the rest of
 * that work, which is how a person steers. Messages that have not been begun keep the order in which they were written.
 */
export class Agenda {
  #errands: readonly Errand[] = [];

  get isEmpty(): boolean {
    return this.#errands.every(({ tasks }) => tasks.length === 0);
  }

  add(tasks: readonly Task[]): void {
    const waiting = this.#errands.filter(({ isBegun }) => !isBegun);
    const begun = this.#errands.filter(({ isBegun }) => isBegun);
    this.#errands = [...waiting, { tasks: [...tasks], isBegun: false }, ...begun];
  }

  /** Takes the next task off the list; nothing when all is done. */
  take(): Task | undefined {
    this.#errands = this.#errands.filter(({ tasks }) => tasks.length > 0);
    const [errand] = this.#errands;
    if (errand) errand.isBegun = true;
    return errand?.tasks.shift();
  }

  /** Puts what follows from the task that was taken last before everything else. */
  goOnWith(tasks: readonly Task[]): void {
    this.#errands[0]?.tasks.unshift(...tasks);
  }

  clear(): void {
    this.#errands = [];
  }
}
