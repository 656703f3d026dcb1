/**
 * The ids of a thread's rows: the thread, ":m", the number of the message behind the row, ":" and what the row shows of
 * it. A message's number is the millisecond of its creation, one more while that is taken, so that every device and
 * every form of the history gives a row the same id.
 */
const ROW_ID = /^(.*):m(\d+):(.*)$/s;

export function rowId(threadId: string, number: number, shows: string): string {
  return `${threadId}:m${number}:${shows}`;
}

/** The number of the message behind a row; rows of other kinds have none. */
export function numberOfRow(id: string): number | undefined {
  const digits = ROW_ID.exec(id)?.[2];
  return digits === undefined ? undefined : Number(digits);
}

export function withRowNumber(id: string, number: number): string {
  return id.replace(ROW_ID, (_, threadId, _number, shows) => rowId(threadId, number, shows));
}

/** Gives out the numbers of one thread, each once. */
export class RowNumbers {
  readonly #taken = new Set<number>();
  #highest = -1;

  claim(createdAt: number): number {
    let number = Math.max(0, Math.trunc(createdAt));
    while (this.#taken.has(number)) number += 1;
    this.#taken.add(number);
    this.#highest = Math.max(this.#highest, number);
    return number;
  }

  /** The next free number above all that were given out, and above the given rows. */
  next(rowIds: Iterable<string> = []): number {
    let highest = this.#highest;
    for (const id of rowIds) highest = Math.max(highest, numberOfRow(id) ?? -1);
    return highest + 1;
  }

  release(number: number): void {
    this.#taken.delete(number);
  }
}
