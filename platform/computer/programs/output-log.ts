const RETAINED_BYTES = 1024 * 1024;

/** A program's output. Only about the last megabyte is retained. */
export class OutputLog {
  readonly #pieces: Buffer[] = [];
  #firstKept = 0;
  #size = 0;

  append(piece: Buffer): void {
    this.#pieces.push(piece);
    this.#size += piece.length;
    for (
      let [oldest] = this.#pieces;
      oldest && this.#keptSize - oldest.length >= RETAINED_BYTES;
      [oldest] = this.#pieces
    ) {
      this.#firstKept += oldest.length;
      this.#pieces.shift();
    }
  }

  /** All retained output. */
  get text(): string {
    return Buffer.concat(this.#pieces).toString("utf8");
  }

  /** Reads at most `limit` bytes from the absolute offset `from`; `cursor` is the offset for the next read. */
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

  get #keptSize(): number {
    return this.#size - this.#firstKept;
  }
}
