import { ComputerError } from "../computer-error";

/** One part of a multipart form. Read its body before requesting the next part; unread bytes are skipped. */
export interface FormPart {
  readonly name: string;
  readonly fileName: string | undefined;
  readonly body: AsyncIterable<Buffer>;
}

const HEAD_END = Buffer.from("\r\n\r\n");

/**
 * Parses a multipart form as a stream, so that a large file is never held in memory. Throws if the form is truncated.
 */
export async function* readForm(contentType: string, bytes: AsyncIterable<Uint8Array>): AsyncGenerator<FormPart> {
  const boundary = /boundary="?([^";]+)/i.exec(contentType)?.[1];
  if (!boundary) throw new ComputerError(400, "The form names no boundary");
  const source = new DelimitedReader(bytes);
  const separator = Buffer.from(`\r\n--${boundary}`);
  // The first boundary has no leading CRLF.
  await readAll(source.readUntil(separator.subarray(2)));
  while ((await source.readBytes(2)).toString() !== "--") {
    const head = (await readAll(source.readUntil(HEAD_END))).toString("utf8");
    const body = source.readUntil(separator);
    yield { name: readField(head, "name") ?? "", fileName: readField(head, "filename"), body };
    for await (const _ of body);
  }
}

/** Buffers a whole body; only for small parts. */
export async function readAll(pieces: AsyncIterable<Buffer>): Promise<Buffer> {
  const all: Buffer[] = [];
  for await (const piece of pieces) all.push(piece);
  return Buffer.concat(all);
}

/** Reads a Content-Disposition parameter. Browsers percent-encode only quotes and line breaks in it. */
function readField(head: string, field: string): string | undefined {
  const written = new RegExp(`^content-disposition:.*[; ]${field}="([^"]*)"`, "im").exec(head)?.[1];
  return written?.replace(/%(22|0D|0A)/gi, (text) => decodeURIComponent(text));
}

/** Reads a byte stream up to delimiters, which may span chunk boundaries. */
class DelimitedReader {
  readonly #pieces: AsyncIterator<Uint8Array>;
  #ahead = Buffer.alloc(0);

  constructor(bytes: AsyncIterable<Uint8Array>) {
    this.#pieces = bytes[Symbol.asyncIterator]();
  }

  /** Yields the bytes before the next `mark`, and consumes the mark. */
  async *readUntil(mark: Buffer): AsyncGenerator<Buffer> {
    for (;;) {
      const found = this.#ahead.indexOf(mark);
      const isFound = found >= 0;
      // Hold back the tail of the buffer: it may be the start of the mark.
      const sure = isFound ? found : Math.max(0, this.#ahead.length - mark.length + 1);
      const piece = this.#ahead.subarray(0, sure);
      this.#ahead = this.#ahead.subarray(isFound ? found + mark.length : sure);
      if (piece.length > 0) yield piece;
      if (isFound) return;
      await this.#readMore();
    }
  }

  async readBytes(length: number): Promise<Buffer> {
    while (this.#ahead.length < length) await this.#readMore();
    const taken = this.#ahead.subarray(0, length);
    this.#ahead = this.#ahead.subarray(length);
    return taken;
  }

  async #readMore(): Promise<void> {
    const { done, value } = await this.#pieces.next();
    if (done) throw new ComputerError(400, "The form ended too early");
    this.#ahead = Buffer.concat([this.#ahead, value]);
  }
}
