import { serverSentEvents } from "../src/orvane/sdk/rest/event-records";
import type { Benchmark } from "./benchmark";

const PIECE = new TextEncoder().encode("a".repeat(4096));
const PIECES_PER_MEGABYTE = 256;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "event stream: one event of 16 MB in small pieces against one of 1 MB",
    limit: 24,
    async measure() {
      await timeOf(16); // warm-up
      return (await timeOf(16)) / (await timeOf(1, 16));
    },
  },
];

/** Returns the average processor time for receiving an event of this size, in microseconds. */
async function timeOf(megabytes: number, runs = 1): Promise<number> {
  const startedAt = process.cpuUsage();
  for (let run = 0; run < runs; run++) {
    for await (const { data } of serverSentEvents(eventOf(megabytes * PIECES_PER_MEGABYTE))) {
      if (data.length < megabytes * 1_000_000) throw new Error(`Only ${data.length} characters arrived`);
    }
  }
  const { user, system } = process.cpuUsage(startedAt);
  return (user + system) / runs;
}

function eventOf(pieces: number): ReadableStream<Uint8Array> {
  let sent = 0;
  return new ReadableStream({
    start: (controller) => controller.enqueue(new TextEncoder().encode("data: ")),
    pull(controller) {
      if (sent++ < pieces) return controller.enqueue(PIECE);
      controller.enqueue(new TextEncoder().encode("\n\n"));
      controller.close();
    },
  });
}
