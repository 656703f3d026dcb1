type Edit<Item> = (items: readonly Item[]) => readonly Item[];

/** How long the platform's lists may lag behind a write. */
const LISTS_LAG_MS = 60_000;

/**
 * A platform list that this page also edits. Recent local edits are reapplied to each fetched list, so that a stale
 * response neither drops a new item nor restores a deleted one.
 */
export class SharedList<Item> {
  #edits: readonly { readonly at: number; readonly edit: Edit<Item> }[] = [];
  #lastStarted = 0;
  #lastCompleted = 0;

  /** Fetches the list and applies the local edits. Returns undefined if a later request has already completed. */
  async fetchWithEdits(list: () => Promise<readonly Item[]>): Promise<readonly Item[] | undefined> {
    this.#lastStarted += 1;
    const requestNumber = this.#lastStarted;
    const items = await list();
    if (requestNumber < this.#lastCompleted) return undefined;
    this.#lastCompleted = requestNumber;
    return this.withEdits(items);
  }

  /**
   * Records an edit that the platform has accepted. The edit must be idempotent: a fetched list may already include it.
   */
  recordEdit(edit: Edit<Item>): void {
    this.#edits = [...this.#edits, { at: Date.now(), edit }];
  }

  withEdits(items: readonly Item[]): readonly Item[] {
    this.#edits = this.#edits.filter(({ at }) => Date.now() - at < LISTS_LAG_MS);
    return this.#edits.reduce((edited, { edit }) => edit(edited), items);
  }
}
