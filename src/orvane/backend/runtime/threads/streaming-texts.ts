/**
 * Reconciles the streaming texts of a thread. Events deliver a text as deltas and a history fetch delivers it whole,
 * each with its own delay. Comparing a fetched text with what the current stream has delivered shows which is ahead, so
 * that no text is lost or duplicated.
 */
export class StreamingTexts {
  /**
   * The text that the current stream has delivered for each part, by part id. For a part that began before the stream
   * connected, this is only its tail.
   */
  readonly #streamed = new Map<string, string>();
  /** Ids of the parts whose fetched text is ahead of the stream. */
  readonly #readAhead = new Set<string>();

  /** Call when a new stream connects: it may have missed deltas, so the old stream's text no longer applies. */
  discardStreamedTexts(): void {
    this.#streamed.clear();
  }

  /** Returns the part's text after a delta event. */
  textAfterDelta(partId: string, known: string, words: string): string {
    const streamed = (this.#streamed.get(partId) ?? "") + words;
    this.#streamed.set(partId, streamed);
    if (!this.#readAhead.has(partId)) return known + words;
    const text = withStreamed(known, streamed);
    if (text !== known) this.#readAhead.delete(partId);
    return text;
  }

  /** Returns the part's text after an event that carries the whole text so far. */
  textAfterSnapshot(partId: string, known: string, whole: string): string {
    this.#streamed.set(partId, whole);
    return this.textAfterFetch(partId, known, whole);
  }

  /** Returns the part's text after a history fetch. */
  textAfterFetch(partId: string, known: string, read: string): string {
    const text = withStreamed(read, this.#streamed.get(partId) ?? "");
    if (known.startsWith(text)) return known;
    if (text === read) this.#readAhead.add(partId);
    else this.#readAhead.delete(partId);
    return text;
  }

  /** Drops the state of a part whose text is complete. */
  forget(partId: string): void {
    this.#streamed.delete(partId);
    this.#readAhead.delete(partId);
  }
}

/** Appends streamed text to a fetched text, without repeating their overlap. */
function withStreamed(read: string, streamed: string): string {
  if (read.includes(streamed)) return read;
  let shared = Math.min(read.length, streamed.length);
  while (!read.endsWith(streamed.slice(0, shared))) shared -= 1;
  return read + streamed.slice(shared);
}
