import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type { PromptRequest } from "@shared/runtime/protocol";
import { afterAll, expect, test, vi } from "vitest";
import type { User } from "../accounts/users";
import type { RoomSeats } from "../projects/room-seats";
import { type OpenCollection, openCollection } from "../records/collection";
import { openRoomRounds, type RoundRequest } from "./rounds";

const folder = mkdtempSync(join(tmpdir(), "rounds-"));
afterAll(() => rmSync(folder, { recursive: true }));

const user = { userId: "u" } as User;
const users = { byId: () => user };
const MEMBERS = ["Juno", "Milo"].map((name) => ({ id: name, name }));

/** Rounds whose bots give scripted replies. Each seat's conversation has the seat's id. */
function startRounds(data: string, replies: Record<string, string | Promise<string> | Error>, longestTurnMs?: number) {
  const prompts: string[] = [];
  const brokenSeats = new Set<string>();
  let opened = 0;
  const seats: RoomSeats = {
    canUseBot: () => true,
    isOwnSession: (_, __, sessionId) => !sessionId.startsWith("foreign"),
    open: (_, { projectId, sessionId }) => {
      opened += 1;
      return sessionId ?? `${projectId}/${opened}`;
    },
    async start(seat) {
      if (brokenSeats.has(seat)) throw new Error("no disk left");
      return seat;
    },
    conversationOf: (seat) => seat,
    statusOf: () => "running",
    copyFiles: async (files) => files,
  };
  const agents = {
    async promptAndWait(conversationId: string, { parts }: PromptRequest): Promise<readonly RuntimeMessage[]> {
      const [part] = parts;
      if (part?.type === "text") prompts.push(part.text);
      const reply = await replies[conversationId.split("/")[0] ?? ""];
      if (reply instanceof Error) throw reply;
      const ids = { id: "p", messageID: "m", sessionID: "s" };
      const info = { id: crypto.randomUUID(), sessionID: "s", role: "assistant", time: { created: 1 } } as const;
      return [{ info, parts: [{ ...ids, type: "text", text: reply ?? "" }] }];
    },
    abort: vi.fn(async () => {}),
  };
  const records: OpenCollection = (name, schema) => openCollection(join(folder, data), name, schema);
  const rounds = openRoomRounds(records, users, seats, agents, longestTurnMs);
  return { rounds, agents, prompts, brokenSeats, thread: () => rounds.find("u", "t") };
}

const request = (id: string, text = "hello"): RoundRequest => ({
  threadId: "t",
  room: { name: "Lab", bulletin: "" },
  members: MEMBERS,
  message: { id, text, at: 1 },
  responders: ["Juno", "Milo"],
  seats: {},
});

test("a message that arrives twice is answered once, and a failed turn ends in a notice", async () => {
  const { rounds, prompts, thread } = startRounds("twice", { Juno: new Error("out of tea"), Milo: "hi" });
  await Promise.all([rounds.start(user, request("1")), rounds.start(user, request("1"))]);
  await vi.waitFor(() => expect(thread()?.speaking).toBeNull());
  expect(prompts).toHaveLength(2);
  expect(thread()?.notices).toMatchObject([{ botId: "Juno", text: "⚠ Juno could not answer: out of tea" }]);
  expect(thread()?.lines.map(({ text }) => text)).toEqual(["hello", "hi"]);
});

test("a bot whose computer does not start gets a new one and the conversation so far", async () => {
  const { rounds, prompts, brokenSeats, thread } = startRounds("broken", { Juno: "pong", Milo: "" });
  vi.spyOn(console, "warn").mockReturnValue();
  await rounds.start(user, request("1", "ping"));
  await vi.waitFor(() => expect(thread()?.speaking).toBeNull());
  const seat = thread()?.seats.Juno ?? "";
  brokenSeats.add(seat);
  await rounds.start(user, request("2", "again"));
  await vi.waitFor(() => expect(thread()?.speaking).toBeNull());
  expect(thread()?.seats.Juno).not.toBe(seat);
  expect(prompts[2]).toMatch(/The conversation so far .*\n- User: ping\n- Juno: pong\n/);
});

test("the messages of a bot that has left the room still have its name", async () => {
  const { rounds, prompts, thread } = startRounds("left", { Juno: "pong", Milo: "hi" });
  await rounds.start(user, { ...request("1"), responders: ["Juno"] });
  await vi.waitFor(() => expect(thread()?.speaking).toBeNull());
  await rounds.start(user, { ...request("2"), members: MEMBERS.filter(({ id }) => id === "Milo") });
  await vi.waitFor(() => expect(prompts[1]).toContain("\n- Juno: pong\n"));
});

test("a turn that lasts too long ends in a notice, and the next bot answers", async () => {
  const { rounds, thread } = startRounds("long", { Juno: new Promise(() => {}), Milo: "hi" }, 20);
  await rounds.start(user, request("1"));
  await vi.waitFor(() => expect(thread()?.speaking).toBeNull());
  expect(thread()?.notices).toMatchObject([{ botId: "Juno" }]);
  expect(thread()?.lines.at(-1)).toMatchObject({ botId: "Milo", text: "hi" });
});

test("a long turn goes on while no other bot waits for it, and then hands over as usual", async () => {
  let finish = (_: string) => {};
  const reply = new Promise<string>((resolve) => {
    finish = resolve; // for example, because the user has allowed a request hours later
  });
  const { rounds, thread } = startRounds("patient", { Juno: reply, Milo: "fine" }, 20);
  await rounds.start(user, { ...request("1"), responders: ["Juno"] });
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(thread()).toMatchObject({ speaking: { botId: "Juno" }, notices: [] });
  const again = startRounds("asked again", { Juno: reply }, 20);
  for (const id of ["1", "2"]) await again.rounds.start(user, { ...request(id), responders: ["Juno"] });
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(again.thread()).toMatchObject({ speaking: { botId: "Juno" }, notices: [] });
  finish("Done. @Milo check it");
  await vi.waitFor(() => expect(thread()?.lines.at(-1)).toMatchObject({ botId: "Milo", text: "fine" }));
});

test("stopping a round does not stop another user's session that a message names as the bot's seat", async () => {
  const never = new Promise<string>(() => {});
  const { rounds, agents, thread } = startRounds("foreign", { Juno: never, Milo: never });
  await rounds.start(user, request("1"));
  const seat = thread()?.seats.Juno;
  await rounds.start(user, { ...request("2"), responders: ["Milo"], seats: { Juno: "foreign" } });
  expect(thread()?.speaking).toMatchObject({ botId: "Juno" });
  await rounds.interrupt(user, "t");
  expect(agents.abort.mock.calls).toEqual([[seat]]);
});

test("a message that arrives while Stop still ends the previous turn starts its own round", async () => {
  const never = new Promise<string>(() => {});
  const { rounds, agents, thread } = startRounds("stopped", { Juno: never, Milo: never });
  await rounds.start(user, request("1"));
  let endAbort = () => {};
  agents.abort.mockReturnValue(
    new Promise((resolve) => {
      endAbort = resolve;
    }),
  );
  const stopping = rounds.interrupt(user, "t");
  await rounds.start(user, { ...request("2"), responders: ["Milo", "Juno"] });
  endAbort();
  await stopping;
  expect(thread()).toMatchObject({ speaking: { botId: "Milo" }, queued: ["Juno"] });
});

test("a notice names each bot that loses its turn to a newer message, unless it answers the newer one", async () => {
  let finish = (_: string) => {};
  const reply = new Promise<string>((resolve) => {
    finish = resolve;
  });
  const { rounds, thread } = startRounds("newer", { Juno: reply, Milo: "hi", Ada: "hello" });
  const ask = (id: string, ...responders: string[]) =>
    rounds.start(user, { ...request(id), members: [...MEMBERS, { id: "Ada", name: "Ada" }], responders });
  await ask("1", "Juno", "Ada");
  await ask("2", "Milo");
  await ask("3", "Milo", "Ada");
  await ask("4", "Ada");
  finish("done");
  await vi.waitFor(() => expect(thread()?.lines.at(-1)).toMatchObject({ botId: "Ada" }));
  expect(thread()?.notices).toMatchObject([{ botId: "Milo", text: expect.stringContaining("a newer message") }]);
});

test("of several messages that the user writes in a row, the last bot gets the first one too", async () => {
  let finish = (_: string) => {};
  const reply = new Promise<string>((resolve) => {
    finish = resolve;
  });
  const { rounds, prompts, thread } = startRounds("in-a-row", { Juno: reply, Milo: "hi", Ada: "hello" });
  const members = [...MEMBERS, { id: "Ada", name: "Ada" }];
  for (const text of ["We are twelve", "On Friday", "At noon", "No meat", "No nuts", "Plan a menu"]) {
    await rounds.start(user, { ...request(text, text), members, responders: members.map(({ id }) => id) });
  }
  finish("done");
  await vi.waitFor(() => expect(thread()?.lines.at(-1)).toMatchObject({ botId: "Ada" }));
  expect(prompts.at(-1)).toContain("User: We are twelve");
});

test("a bot gets the files of a hand-over once, also if a newer message of the user came first", async () => {
  let finish = (_: string) => {};
  const reply = new Promise<string>((resolve) => {
    finish = resolve;
  });
  const { rounds, prompts, thread } = startRounds("lost-files", { Juno: reply, Milo: "[own.md](own.md)" });
  await rounds.start(user, { ...request("1"), responders: ["Juno"] });
  await rounds.start(user, { ...request("2"), responders: ["Milo"] });
  finish("I wrote [offer.md](offer.md).\n\n@Milo check it");
  await vi.waitFor(() => expect(thread()?.lines.at(-1)).toMatchObject({ botId: "Milo" }));
  expect(prompts.at(-1)).toMatch(/<attached-file path="\/workspace\/received\/\d+\/offer.md".*\/>\n\nhello$/);
  await rounds.start(user, { ...request("3"), responders: ["Milo"] });
  await vi.waitFor(() => expect(prompts).toHaveLength(3));
  expect(prompts.at(-1)).not.toContain("attached-file");
});

test.each([
  { responders: ["Juno", "Ada"], paths: 2 },
  { responders: ["Juno", "Milo"], paths: 1 }, // Milo is already waiting for its turn when Juno hands over
])("with $responders asked, Milo gets a copy of each file that is handed over", async (round) => {
  const reply = "I wrote [plan.md](plan.md).\n\n@Milo check it";
  const { rounds, prompts, thread } = startRounds(`hand-overs-${round.paths}`, {
    Juno: reply,
    Ada: reply,
    Milo: "Fine",
  });
  const members = [...MEMBERS, { id: "Ada", name: "Ada" }];
  await rounds.start(user, { ...request("1"), members, responders: round.responders });
  await vi.waitFor(() => expect(thread()?.lines.at(-1)).toMatchObject({ botId: "Milo" }));
  const paths = prompts.at(-1)?.match(/\/workspace\/received\/\d+\/plan.md/g);
  expect(new Set(paths).size).toBe(round.paths);
});

test("after a restart, a notice names the bots that had not answered", async () => {
  const never = new Promise<string>(() => {});
  const first = startRounds("restart", { Juno: never, Milo: never });
  await first.rounds.start(user, request("1"));
  expect(first.thread()).toMatchObject({ speaking: { botId: "Juno" }, queued: ["Milo"] });
  first.rounds.close();

  const { thread } = startRounds("restart", {});
  expect(thread()).toMatchObject({ speaking: null, queued: [] });
  expect(thread()?.notices).toMatchObject([{ text: expect.stringContaining("before Milo had answered") }]);
});
