import { stampClientState } from "../src/orvane/backend/sync/stamps";
import { type Benchmark, median } from "./benchmark";

const ROOMS = 100;
const RUNS = 15;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "sync: a change of one group chat among 100 against the first look at all",
    limit: 0.1,
    async measure() {
      const first: number[] = [];
      const change: number[] = [];
      for (let run = 0; run < RUNS; run++) {
        const rooms = Object.fromEntries(
          Array.from({ length: ROOMS }, (_, index) => [`room ${index}`, createRoom(index)]),
        );
        let known = stampClientState({}, { stamps: {}, deleted: {} }, 0);
        first.push(timeOf(() => (known = stampClientState(rooms, known, 1))));
        const next = { ...rooms, "room 0": createRoom(-1) };
        change.push(timeOf(() => (known = stampClientState(next, known, 2))));
        if (known.stamps["room 0"]?.updatedAt !== 2) throw new Error("The change was not noticed");
      }
      return median(change) / median(first);
    },
  },
];

function createRoom(index: number): object {
  const userMessages = Array.from({ length: 50 }, (_, at) => ({
    id: `${index}-${at}`,
    at,
    text: "What is new? ".repeat(9),
  }));
  return { id: `room ${index}`, threads: [{ threadId: "thread", userMessages }] };
}

function timeOf(work: () => unknown): number {
  const startedAt = performance.now();
  work();
  return performance.now() - startedAt;
}
