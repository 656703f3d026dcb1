import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { ScriptedAgent } from "../turns/scripted-agent";

vi.mock("@/lib/session/identity", () => ({
  getToken: async () => "token",
  currentIdentity: () => undefined,
  recoverAuth: async () => false,
}));

/** Loads the app's backend again, as a page load does. Storage and agents are shared with the earlier pages. */
async function openPage(agents: readonly ScriptedAgent[]) {
  vi.resetModules();
  const { createBotRecord } = await import("../bots/bot-record");
  const { setBots } = await import("../bots/registry");
  setBots(
    agents.map(({ bot: { project, sessions, agent } }) =>
      Object.assign(createBotRecord(project), { sessions: [...sessions], agent }),
    ),
  );
  const { resumeRounds } = await import("./resume-rounds");
  const { sendToGroupChat } = await import("./send-to-group-chat");
  const { addRoom } = await import("./group-chat-list");
  const { activeRoomThread, createRoom } = await import("./group-chat-records");
  const { stopGroupChat } = await import("./stop-group-chat");
  return { resumeRounds, stopGroupChat, sendToGroupChat, addRoom, activeRoomThread, createRoom };
}

/**
 * Runs a round until its second bot has mentioned the first. The first bot's computer then does not wake until the test
 * calls `wake`.
 */
async function startRound(name: string) {
  vi.useFakeTimers();
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(console, level).mockReturnValue();
  const storage = new Map<string, string>();
  const backends = ["ada", "bea"].map((botName) => {
    const agent = new ScriptedAgent(`${botName}-${name}`);
    agent.bot.project = { ...agent.bot.project, name: botName };
    return { agent, respond: fetch };
  });
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
  });
  vi.stubGlobal("fetch", (url: string, request: RequestInit) => {
    const { respond } = backends.find(({ agent }) => url.includes(agent.threadId)) ?? {};
    return respond?.(url, request) ?? Promise.resolve(new Response(null, { status: 404 }));
  });
  const agents = backends.map(({ agent }) => agent);
  const [ada, bea] = agents as [ScriptedAgent, ScriptedAgent];
  const sendReply = async (agent: ScriptedAgent, text: string) => {
    agent.writeReply(text, text);
    agent.emitIdle();
    await vi.advanceTimersByTimeAsync(5000);
  };
  const prompts = () =>
    ada.messages.filter(({ info }) => info.role === "user").map(({ parts }) => JSON.stringify(parts));
  const waitForPrompts = (count: number) => vi.waitFor(() => expect(prompts()).toHaveLength(count), 10_000);

  const page = await openPage(agents);
  const room = page.createRoom({ name: "Lab", memberIds: agents.map(({ bot }) => bot.project.project_id) });
  const thread = page.activeRoomThread(room);
  const seats = Object.fromEntries(agents.map(({ bot, threadId }) => [bot.project.project_id, threadId]));
  page.addRoom({ ...room, threads: [{ ...thread, seats }] });
  void page.sendToGroupChat(room, thread, { text: "Hello", sendId: name });
  await waitForPrompts(1);
  await sendReply(ada, "Hello from Ada");
  let wake = () => {};
  ada.intercept = (request) => {
    if (request !== `GET ${ada.threadId}`) return undefined;
    return new Promise((resolve) => {
      wake = () => resolve(Response.json({ status: "running" }));
    });
  };
  await sendReply(bea, "And you, @ada?");
  expect(prompts()).toHaveLength(1);
  return { ada, agents, room, thread, storage, prompts, waitForPrompts, sendReply, wake: () => wake() };
}

test.each([
  { moment: "before the mentioned bot has its prompt", isPrompted: false },
  { moment: "before it has stored that the mentioned bot has its prompt", isPrompted: true },
])("a bot that had answered and is then mentioned answers once more, if the page dies $moment", async (crash) => {
  const { ada, agents, room, thread, storage, prompts, waitForPrompts, sendReply, wake } = await startRound(
    `mentioned-${crash.isPrompted}`,
  );
  ada.intercept = () => undefined;
  if (crash.isPrompted) {
    const stored = new Map(storage);
    wake();
    await waitForPrompts(2);
    for (const [key, value] of stored) storage.set(key, value);
  }
  const next = await openPage(agents);
  next.resumeRounds();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(prompts()).toEqual([
    expect.stringContaining("Hello"),
    expect.stringMatching(/bea: And you.*bea mentioned you/),
  ]);

  await sendReply(ada, "Fine");
  void next.sendToGroupChat(room, thread, { text: "Thanks", sendId: `thanks-${crash.isPrompted}` });
  await waitForPrompts(3);
  expect(prompts()[2]).not.toContain("And you"); // the bot has answered it
});

test("Stop does not return a message that bots had answered before the reload", async () => {
  const { agents, room } = await startRound("stopped");
  const next = await openPage(agents);
  next.resumeRounds();
  const stopping = next.stopGroupChat(room.id);
  await vi.advanceTimersByTimeAsync(5000);
  expect((await stopping).unsent).toEqual([]);
});
