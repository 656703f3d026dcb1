/** The browsers' format for native messages: a length in bytes, in native byte order, followed by JSON. */

const LENGTH_BYTES = 4;

export function encodeFrame(message: object): Buffer {
  const body = Buffer.from(JSON.stringify(message));
  const frame = Buffer.alloc(LENGTH_BYTES + body.length);
  frame.writeUInt32LE(body.length);
  body.copy(frame, LENGTH_BYTES);
  return frame;
}

/** Returns a function that accepts chunks of a stream and calls `receive` with each complete message. */
export function frameReader(receive: (message: unknown) => void): (chunk: Buffer) => void {
  let chunks: Buffer[] = [];
  let length = 0;
  return (chunk) => {
    chunks.push(chunk);
    length += chunk.length;
    while (length >= LENGTH_BYTES) {
      // Large messages come in many chunks, so they are joined only once complete.
      const first = chunks[0];
      if (!first || first.length < LENGTH_BYTES) chunks = [Buffer.concat(chunks)];
      const end = LENGTH_BYTES + (chunks[0]?.readUInt32LE() ?? 0);
      if (length < end) return;
      const all = Buffer.concat(chunks);
      chunks = [all.subarray(end)];
      length -= end;
      receive(JSON.parse(all.toString("utf8", LENGTH_BYTES, end)));
    }
  };
}
