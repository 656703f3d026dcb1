import { expect, test } from "vitest";
import { type ServerSentEvent, serverSentEvents } from "./event-records";

const STREAM = 'event: reply\r\ndata: {"text":\r\ndata: "é"}\r\n\r\n: comment\n\ndata:one\n\n\ndata: unfinished';

test.each([1, 2, 3, 7, 1000])("reads events that arrive in pieces of %d bytes", async (length) => {
  const bytes = new TextEncoder().encode(STREAM);
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      for (let start = 0; start < bytes.length; start += length) controller.enqueue(bytes.slice(start, start + length));
      controller.close();
    },
  });
  const events: ServerSentEvent[] = [];
  for await (const event of serverSentEvents(body)) events.push(event);
  expect(events).toEqual([
    { name: "reply", data: '{"text":\n"é"}' },
    { name: "message", data: "one" },
  ]);
});
