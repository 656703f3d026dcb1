import { ignored } from "@shared/errors/ignored";
import { lineSplitter } from "@shared/values/line-splitter";

export interface ServerSentEvent {
  /** The event's name; "message" if the server gave none. */
  readonly name: string;
  readonly data: string;
}

/**
 * Parses a stream of server-sent events and yields each one that has data. Cancels the stream when the consumer stops
 * iterating.
 */
export async function* serverSentEvents(
  body: ReadableStream<Uint8Array>,
): AsyncGenerator<ServerSentEvent, void, undefined> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  const takeLines = lineSplitter();
  let event: string[] = [];
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) return;
      for (const line of takeLines(decoder.decode(value, { stream: true }))) {
        if (line !== "") {
          event.push(line);
          continue;
        }
        const data = fieldOf(event, "data");
        if (data !== undefined) yield { name: fieldOf(event, "event") || "message", data };
        event = [];
      }
    }
  } finally {
    await reader.cancel().catch(ignored("the stream has ended"));
  }
}

/** Like `serverSentEvents`, but yields only the data. */
export async function* eventRecords(body: ReadableStream<Uint8Array>): AsyncGenerator<string, void, undefined> {
  for await (const { data } of serverSentEvents(body)) yield data;
}

/** Joins the values of a field that occurs on several lines. Undefined if the event does not have the field. */
function fieldOf(lines: readonly string[], field: string): string | undefined {
  const prefix = `${field}:`;
  const values = lines.filter((line) => line.startsWith(prefix)).map((line) => line.slice(prefix.length));
  return values.length > 0 ? values.map((value) => value.replace(/^ /, "")).join("\n") : undefined;
}
