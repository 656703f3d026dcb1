type Edit<Item> = (items: readonly Item[]) => readonly Item[];

/** The platform may list a change only after a while. */
const LISTS_LAG_MS = 60_000;

/**
 * A list that the platform keeps and that this page changes too. What the page changed lately holds over what is
 * listed, so that nothing made here disappears and nothing removed here comes back by itself.
 */
export class SharedList<Item> {
  #edits: readonly { readonly at: number; readonly edit: Edit<Item> }[] = [];
  #asked = 0;
  #answered = 0;

  /** Reads the list; nothing when one that was asked for later has already answered. */
  async read(list: () => Promise<readonly Item[]>): Promise<readonly Item[] | undefined> {
    this.#asked += 1;
    const asked = this.#asked;
    const items = await list();
    if (asked < this.#answered) return undefined;
    this.#answered = asked;
    return this.withEdits(items);
  }

  /** Remembers a change that the platform has accepted. It must do no harm to a list that has it already. */
  noteEdit(edit: Edit<Item>): void {
    this.#edits = [...this.#edits, { at: Date.now(), edit }];
  }

  withEdits(items: readonly Item[]): readonly Item[] {
    this.#edits = this.#edits.filter(({ at }) => Date.now() - at < LISTS_LAG_MS);
    return this.#edits.reduce((edited, { edit }) => edit(edited), items);
  }
}
