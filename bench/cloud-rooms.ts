import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import type { LoggedMessage } from "../platform/rooms/message-log";
import { startRoomsForTests } from "../platform/rooms/start-for-tests";
import { type Benchmark, median } from "./benchmark";

const SMALL = 200;
const LARGE = 50_000;
const RUNS = 1500;

export const benchmarks: readonly Benchmark[] = [
  {
    name: "cloud rooms: posting and reading the newest page in a room of 50,000 messages against one of 200",
    limit: 1.5,
    async measure() {
      const folder = mkdtempSync(join(tmpdir(), "orvane-bench-"));
      const before = startRoomsForTests(folder);
      const create = async (name: string, length: number): Promise<string> => {
        const { room_id: id } = (await before.send("ann", "POST", "", { name, mode: "room" })).body;
        writeMessages(join(folder, "cloud-rooms", `${id}.jsonl`), length);
        return id;
      };
      const small = await create("small", SMALL);
      const large = await create("large", LARGE);
      before.close();
      const rooms = startRoomsForTests(folder);
      const measureRoom = async (room: string) => {
        const startedAt = performance.now();
        await rooms.send("ann", "POST", `${room}/messages`, { text: "One more" });
        await rooms.send("ann", "GET", `${room}/messages?top=true&limit=100`);
        return performance.now() - startedAt;
      };
      const times = { small: [] as number[], large: [] as number[] };
      // Alternate between the two rooms, so that changes of the machine's load affect both.
      for (let run = 0; run < RUNS; run++) {
        times.small.push(await measureRoom(small));
        times.large.push(await measureRoom(large));
      }
      rooms.close();
      rmSync(folder, { recursive: true });
      return median(times.large) / median(times.small);
    },
  },
];

/** Writes a message log in which every tenth message is a reply. */
function writeMessages(file: string, length: number): void {
  const lines = Array.from({ length }, (_, index): string => {
    const seq = index + 1;
    const message: LoggedMessage = {
      id: `${seq}`,
      seq,
      at: new Date(seq * 1000).toISOString(),
      text: `Message ${seq}, about the weather and the tea`,
      sender: { kind: "member", userId: seq % 2 ? "ann" : "bob", label: "someone" },
      replyTo: seq % 10 === 0 ? seq - 1 : null,
    };
    return `${JSON.stringify(message)}\n`;
  });
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, lines.join(""));
}
