import { Problem } from "../problem";

/** One part of a multipart form. Its body must be read before the next part is asked for; the rest is passed over. */
export interface FormPart {
  readonly name: string;
  readonly fileName: string | undefined;
  readonly body: AsyncIterable<Buffer>;
}

const HEAD_END = Buffer.from("\r\n\r\n");

/**
 * Reads a multipart form part by part as it arrives, so that a large file never lies in memory whole. Fails when the
 * form ends too early.
 */
export async function* readForm(contentType: string, bytes: AsyncIterable<Uint8Array>): AsyncGenerator<FormPart> {
  const boundary = /boundary="?([^";]+)/i.exec(contentType)?.[1];
  if (!boundary) throw new Problem(400, "The form names no boundary");
  const source = new MarkedBytes(bytes);
  const separator = Buffer.from(`\r\n--${boundary}`);
  // The first boundary stands at the very beginning, without the line end that the others have in front.
  await collect(source.until(separator.subarray(2)));
  while ((await source.take(2)).toString() !== "--") {
    const head = (await collect(source.until(HEAD_END))).toString("utf8");
    const body = source.until(separator);
    yield { name: readField(head, "name") ?? "", fileName: readField(head, "filename"), body };
    for await (const _ of body);
  }
}

/** The whole of a short part. */
export async function collect(pieces: AsyncIterable<Buffer>): Promise<Buffer> {
  const all: Buffer[] = [];
  for await (const piece of pieces) all.push(piece);
  return Buffer.concat(all);
}

/** Browsers write quotes and line ends in names as `%22`, `%0D` and `%0A`, and nothing else that way. */
function readField(head: string, field: string): string | undefined {
  const written = new RegExp(`^content-disposition:.*[; ]${field}="([^"]*)"`, "im").exec(head)?.[1];
  return written?.replace(/%(22|0D|0A)/gi, (text) => decodeURIComponent(text));
}

/** A sequence of bytes that is read up to marks in it, wherever the pieces in which it arrives are cut. */
class MarkedBytes {
  readonly #pieces: AsyncIterator<Uint8Array>;
  #ahead = Buffer.alloc(0);

  constructor(bytes: AsyncIterable<Uint8Array>) {
    this.#pieces = bytes[Symbol.asyncIterator]();
  }

  /** What comes before the next `mark`, which is passed over. */
  async *until(mark: Buffer): AsyncGenerator<Buffer> {
    for (;;) {
      const found = this.#ahead.indexOf(mark);
      const isFound = found >= 0;
      // Without the mark, its beginning may still be at the end.
      const sure = isFound ? found : Math.max(0, this.#ahead.length - mark.length + 1);
      const piece = this.#ahead.subarray(0, sure);
      this.#ahead = this.#ahead.subarray(isFound ? found + mark.length : sure);
      if (piece.length > 0) yield piece;
      if (isFound) return;
      await this.#readOn();
    }
  }

  async take(length: number): Promise<Buffer> {
    while (this.#ahead.length < length) await this.#readOn();
    const taken = this.#ahead.subarray(0, length);
    this.#ahead = this.#ahead.subarray(length);
    return taken;
  }

  async #readOn(): Promise<void> {
    const { done, value } = await this.#pieces.next();
    if (done) throw new Problem(400, "The form ended too early");
    this.#ahead = Buffer.concat([this.#ahead, value]);
  }
}
