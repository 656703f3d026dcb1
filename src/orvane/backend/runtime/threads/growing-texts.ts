/**
 * The texts of a thread that are still being written. The events bring them word by word and a reading of the history
 * brings them whole, each with a delay of its own. What the open event stream has told of a text shows where a reading
 * stands, so that no word is lost between the two or stands there twice.
 */
export class GrowingTexts {
  /** What the open stream has told of each part; of a part that is older than the stream, only the end. */
  readonly #heard = new Map<string, string>();
  /** Parts of which a reading has brought more than the stream has yet. */
  readonly #readAhead = new Set<string>();

  /** From here on another stream tells. It may have missed something. */
  beginHearing(): void {
    this.#heard.clear();
  }

  /** The known text after the stream has told the next words of it. */
  afterWords(partId: string, known: string, words: string): string {
    const heard = (this.#heard.get(partId) ?? "") + words;
    this.#heard.set(partId, heard);
    if (!this.#readAhead.has(partId)) return known + words;
    const text = withHeard(known, heard);
    if (text !== known) this.#readAhead.delete(partId);
    return text;
  }

  /** The known text after the stream has told the whole of it so far. */
  afterWhole(partId: string, known: string, whole: string): string {
    this.#heard.set(partId, whole);
    return this.afterReading(partId, known, whole);
  }

  /** The known text after a reading of the history. */
  afterReading(partId: string, known: string, read: string): string {
    const text = withHeard(read, this.#heard.get(partId) ?? "");
    if (known.startsWith(text)) return known;
    if (text === read) this.#readAhead.add(partId);
    else this.#readAhead.delete(partId);
    return text;
  }

  /** The text is complete. */
  forget(partId: string): void {
    this.#heard.delete(partId);
    this.#readAhead.delete(partId);
  }
}

/** A text that was read, with the words behind it that were heard and that it does not hold. */
function withHeard(read: string, heard: string): string {
  if (read.includes(heard)) return read;
  let shared = Math.min(read.length, heard.length);
  while (!read.endsWith(heard.slice(0, shared))) shared -= 1;
  return read + heard.slice(shared);
}
