const KEPT_BYTES = 1024 * 1024;

/** What a program has printed. Of a long output only the newest part is kept. */
export class OutputLog {
  readonly #pieces: Buffer[] = [];
  #firstKept = 0;
  #size = 0;

  append(piece: Buffer): void {
    this.#pieces.push(piece);
    this.#size += piece.length;
    for (let [oldest] = this.#pieces; oldest && this.#keeps - oldest.length >= KEPT_BYTES; [oldest] = this.#pieces) {
      this.#firstKept += oldest.length;
      this.#pieces.shift();
    }
  }

  /** All that is kept. */
  get text(): string {
    return Buffer.concat(this.#pieces).toString("utf8");
  }

  /** At most `limit` bytes from a place in the whole output on, and where the next read goes on. */
  read(from: number, limit: number): { output: string; cursor: number; size: number; truncated: boolean } {
    const start = Math.max(from, this.#firstKept);
    const bytes = Buffer.concat(this.#pieces).subarray(start - this.#firstKept, start - this.#firstKept + limit);
    return {
      output: bytes.toString("utf8"),
      cursor: start + bytes.length,
      size: this.#size,
      truncated: from < this.#firstKept,
    };
  }

  get #keeps(): number {
    return this.#size - this.#firstKept;
  }
}
