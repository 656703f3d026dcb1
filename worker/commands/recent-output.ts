const FIRST_SIZE = 4096;

/** Stores the last bytes of a program's output, with a fixed memory limit. */
export class RecentOutput {
  readonly #limit: number;
  /** A ring buffer, once the limit is reached: byte n of the output is at index n modulo the size. */
  #ring = Buffer.alloc(0);
  #length = 0;

  constructor(limit: number) {
    this.#limit = limit;
  }

  /** The number of bytes written so far. */
  get length(): number {
    return this.#length;
  }

  /** The position of the first byte that is still stored. */
  get start(): number {
    return Math.max(0, this.#length - this.#ring.length);
  }

  append(chunk: Buffer): void {
    const kept = chunk.subarray(Math.max(0, chunk.length - this.#limit));
    this.#length += chunk.length - kept.length;
    this.#grow(this.#length + kept.length);
    const at = this.#length % this.#ring.length;
    const before = kept.copy(this.#ring, at);
    kept.copy(this.#ring, 0, before);
    this.#length += kept.length;
  }

  /**
   * Returns the output from position `since`, or from the first stored byte. The text starts and ends with complete
   * characters.
   */
  read(since = 0): { readonly text: string; readonly next: number } {
    const start = Math.min(Math.max(since, this.start), this.#length);
    if (start === this.#length) return { text: "", next: start };
    const [from, to] = [start % this.#ring.length, this.#length % this.#ring.length];
    const bytes =
      from < to
        ? this.#ring.subarray(from, to)
        : Buffer.concat([this.#ring.subarray(from), this.#ring.subarray(0, to)]);
    const first = start > 0 ? bytes.findIndex((byte) => !isContinuation(byte)) : 0;
    const last = bytes.length - partialLength(bytes);
    return { text: bytes.toString("utf8", Math.max(0, first), last), next: start + last };
  }

  #grow(needed: number): void {
    if (needed <= this.#ring.length || this.#ring.length === this.#limit) return;
    let size = Math.max(FIRST_SIZE, this.#ring.length);
    while (size < needed) size *= 2;
    const ring = Buffer.alloc(Math.min(size, this.#limit));
    this.#ring.copy(ring, 0, 0, this.#length);
    this.#ring = ring;
  }
}

function isContinuation(byte: number): boolean {
  return (byte & 0xc0) === 0x80;
}

/** Returns the number of bytes at the end that belong to an incomplete character. */
function partialLength(bytes: Buffer): number {
  for (let length = 1; length <= Math.min(3, bytes.length); length++) {
    const byte = bytes[bytes.length - length] ?? 0;
    if (isContinuation(byte)) continue;
    const size = byte >= 0xf0 ? 4 : byte >= 0xe0 ? 3 : byte >= 0xc0 ? 2 : 1;
    return size > length ? length : 0;
  }
  return 0;
}
