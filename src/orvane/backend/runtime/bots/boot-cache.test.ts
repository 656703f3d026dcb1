import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import type { ChatMessage } from "@/lib/records/message";
import { restoreBootCache, saveBootCache } from "./boot-cache";
import { createBotRecord } from "./bot-record";
import { addFirstBot, listBots, requireBot, setBots } from "./registry";

const identity = vi.hoisted(() => ({ userId: "ann" }));
vi.mock("@/lib/session/identity", () => ({ currentIdentity: () => identity, getToken: async () => "token" }));

beforeEach(() => {
  identity.userId = "ann";
  vi.spyOn(console, "info").mockReturnValue();
});

test("a person finds their bots as they left them, and nobody else does", async () => {
  const bot = createBotRecord({ project_id: "b", name: "Ada" });
  const rows = Array.from(
    { length: 250 },
    (_, at) => ({ id: `r${at}`, role: "bot", kind: "text", text: "", at }) as const,
  );
  const heavy: ChatMessage = {
    id: "heavy",
    role: "bot",
    kind: "activity",
    at: 250,
    tool: { name: "bash", output: "x".repeat(1_000_000) },
  };
  bot.messages.set("t", [...rows, heavy]);
  bot.busy.add("t");
  setBots([bot]);
  await saveBootCache();
  expect(await restoreBootCache()).toBe(false);

  setBots([]);
  identity.userId = "ben";
  expect(await restoreBootCache()).toBe(false);
  identity.userId = "ann";
  expect(await restoreBootCache()).toBe(true);
  const restored = requireBot("b").messages.get("t");
  expect(restored).toHaveLength(200);
  expect(restored?.[0]?.id).toBe("r51");
  expect(JSON.stringify(restored).length).toBeLessThan(200_000);
  expect(requireBot("b").busy.size).toBe(0);
});

test("bots that were loaded meanwhile are not replaced", async () => {
  setBots([]);
  const restoring = restoreBootCache();
  addFirstBot(createBotRecord({ project_id: "new", name: "New" }));
  expect(await restoring).toBe(false);
  expect(listBots()).toHaveLength(1);
});
