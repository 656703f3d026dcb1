import type { Step } from "@shared/grammar/step";

/** A list of steps that run concurrently. */
export type Task = readonly Step[];

interface MessageTasks {
  readonly messageID: string | undefined;
  readonly tasks: Task[];
  isBegun: boolean;
}

/**
 * The tasks that a turn still has to run. A message that arrives mid-turn goes ahead of the rest of the work in
 * progress, which lets the user steer. Messages that have not been started stay in the order of arrival.
 */
export class Agenda {
  #messages: readonly MessageTasks[] = [];

  get isEmpty(): boolean {
    return this.#messages.every(({ tasks }) => tasks.length === 0);
  }

  /** The message that the latest task belongs to. */
  get messageID(): string | undefined {
    return this.#messages[0]?.messageID;
  }

  /** Whether the next task marks a plan's item as done. If other work comes first, the item may be repeated. */
  get recordsProgress(): boolean {
    const next = this.#messages.find(({ tasks }) => tasks.length > 0)?.tasks[0];
    return next?.some((step) => step.does === "plan" && step.done > 0) ?? false;
  }

  /** Whether tasks of this message remain. */
  has(messageID: string | undefined): boolean {
    return this.#messages.some((message) => message.messageID === messageID && message.tasks.length > 0);
  }

  add(tasks: readonly Task[], messageID?: string): void {
    const waiting = this.#messages.filter(({ isBegun }) => !isBegun);
    const begun = this.#messages.filter(({ isBegun }) => isBegun);
    this.#messages = [...waiting, { messageID, tasks: [...tasks], isBegun: false }, ...begun];
  }

  /** Removes and returns the next task; undefined when the agenda is empty. */
  take(): Task | undefined {
    this.#messages = this.#messages.filter(({ tasks }) => tasks.length > 0);
    const [current] = this.#messages;
    if (current) current.isBegun = true;
    return current?.tasks.shift();
  }

  /** Queues follow-ups of the latest task, ahead of everything else. */
  prepend(tasks: readonly Task[]): void {
    this.#messages[0]?.tasks.unshift(...tasks);
  }

  /** Queues follow-ups of the latest task, after all other tasks of its message. */
  append(tasks: readonly Task[]): void {
    this.#messages[0]?.tasks.push(...tasks);
  }

  clear(): void {
    this.#messages = [];
  }
}
