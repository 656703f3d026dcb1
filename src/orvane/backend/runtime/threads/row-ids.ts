/**
 * A row id is "<thread id>:m<message number>:<row suffix>". The message number is its creation time in milliseconds,
 * incremented until unique, so that a row gets the same id on every device and from every history source.
 */
const ROW_ID = /^(.*):m(\d+):(.*)$/s;

export function rowId(threadId: string, number: number, shows: string): string {
  return `${threadId}:m${number}:${shows}`;
}

/** The message number in a row id; undefined for ids of another format. */
export function numberOfRow(id: string): number | undefined {
  const digits = ROW_ID.exec(id)?.[2];
  return digits === undefined ? undefined : Number(digits);
}

export function withRowNumber(id: string, number: number): string {
  return id.replace(ROW_ID, (_, threadId, _number, shows) => rowId(threadId, number, shows));
}

/** Allocates unique message numbers within one thread. */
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

  /** The next number above all allocated numbers and all numbers in `rowIds`. */
  next(rowIds: Iterable<string> = []): number {
    let highest = this.#highest;
    for (const id of rowIds) highest = Math.max(highest, numberOfRow(id) ?? -1);
    return highest + 1;
  }

  release(number: number): void {
    this.#taken.delete(number);
  }
}
