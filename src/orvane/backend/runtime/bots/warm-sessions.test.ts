import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type BotRecord, createBotRecord } from "./bot-record";
import { claimWarmSession, noteBotUse } from "./warm-sessions";

vi.mock("@/lib/session/identity", () => ({ getToken: async () => "token" }));

const MINUTE = 60_000;

let bots = 0;
/** The requests that the platform received, in order, as [path, body]. */
let asked: [string, unknown][];
let warmTakesMs: number;
let warm: object;

const platform = {
  get: async <Result>(): Promise<Result> => [] as Result,
  async post<Result>(path: string, body: unknown): Promise<Result> {
    asked.push([path.replace(/.*sessions/, ""), body]);
    if (path.endsWith("/warm")) await new Promise((resolve) => setTimeout(resolve, warmTakesMs));
    const claimed = { session_id: (body as { session_id?: string }).session_id };
    return (path.endsWith("/warm") ? { session: warm } : claimed) as Result;
  },
};

beforeEach(() => {
  vi.useFakeTimers();
  asked = [];
  warmTakesMs = 0;
});
afterEach(() => vi.useRealTimers());

function newBot(experimental = {}): BotRecord {
  bots += 1;
  warm = { session_id: `warm${bots}`, agent_name: "general" };
  return createBotRecord({ project_id: `b${bots}`, name: "Ada", experimental });
}

test.each([
  { experimental: {}, uses: [0, 10], requests: 1 },
  { experimental: { boat_sandbox: true }, uses: [0, 4, 10], requests: 2 },
  { experimental: { warm_sessions: false }, uses: [0, 10], requests: 0 },
])("using a bot with $experimental at minutes $uses requests $requests warm sessions", async (row) => {
  const bot = newBot(row.experimental);
  for (const minutes of row.uses) {
    noteBotUse(bot, platform, minutes * MINUTE);
    await vi.runAllTimersAsync();
  }
  expect(asked).toHaveLength(row.requests);
});

test.each([
  { warmTakes: 2000, isClaimed: true },
  { warmTakes: 4000, isClaimed: false },
])("a new thread claims a session that takes $warmTakes ms to warm: $isClaimed", async ({ warmTakes, isClaimed }) => {
  const bot = newBot();
  warmTakesMs = warmTakes;
  noteBotUse(bot, platform);
  const claim = claimWarmSession(bot, "general", platform);
  await vi.runAllTimersAsync();
  expect(await claim).toEqual(isClaimed ? { session_id: `warm${bots}` } : null);
});

test("a warm session for another agent is not claimed, and is never offered again", async () => {
  const bot = newBot();
  noteBotUse(bot, platform);
  await vi.runAllTimersAsync();
  expect(await claimWarmSession(bot, "cook", platform)).toBeNull();
  await vi.runAllTimersAsync();
  expect(asked).toEqual([
    ["/warm", {}],
    ["/warm", { exclude_session_id: `warm${bots}` }],
  ]);
  const next = claimWarmSession(bot, "general", platform);
  await vi.runAllTimersAsync();
  expect(await next).toBeNull();
});
