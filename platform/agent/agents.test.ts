import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { AgentEvent } from "@shared/runtime/events";
import type { RuntimeToolPart } from "@shared/runtime/messages";
import { RUNTIME_PATHS } from "@shared/runtime/protocol";
import { afterAll, afterEach, beforeEach, expect, test } from "vitest";
import type { Computer } from "../computer/computer";
import { openComputers } from "../computer/computers";
import { Faults } from "../faults/faults";
import { openOutbox } from "../outbox/outbox";
import type { Platform } from "../platform";
import { openCollection } from "../records/collection";
import { type AgentSettings, type Agents, openAgents } from "./agents";

const folder = mkdtempSync(join(tmpdir(), "orvane-agents-"));
const faults = new Faults();
const platform: Platform = {
  folder,
  address: "http://127.0.0.1:4870",
  pageAddress: "http://localhost:4870",
  faults,
  authenticate: () => undefined,
  records: (name, schema) => openCollection(join(folder, "records"), name, schema),
};
const outbox = openOutbox(platform.records);
const computers = openComputers(platform, () => agents.routes);
let agents: Agents;
let computer: Computer;
let settings: AgentSettings;

beforeEach(async () => {
  faults.replace({ pace: 0 });
  agents = openAgents(platform, computers, outbox);
  computer = computers.create("ada");
  await computer.wake();
  settings = {
    botName: "Bea",
    instructions: "",
    agentName: "default",
    model: "zendrel/swift",
    showsPages: true,
    colleagues: [],
  };
});
afterEach(() => agents.stop());
afterAll(async () => {
  await computers.stop?.();
  rmSync(folder, { recursive: true, force: true });
});

test("a whole turn", async () => {
  const thread = await openThread();
  await thread.prompt("run `echo hello`");
  await thread.until("session.idle");
  console.log(
    JSON.stringify(
      thread.events.filter((e) => e.type !== "message.part.delta"),
      null,
      1,
    ),
  );
  console.log(thread.reply());
});

/** A conversation as the app sees it: over the runtime's protocol, with its event stream open. */
async function openThread() {
  const id = agents.open(undefined, { computerId: computer.id, settings: () => settings, onTitle: () => {} });
  return listenTo(id);
}

async function listenTo(id: string) {
  const events: AgentEvent[] = [];
  const heard = new Set<() => void>();
  const ask = async (path: string, body?: object) => {
    const init = body && { method: "POST", body: JSON.stringify(body) };
    return agents.routes(computer, path.replace(/\?.*/, ""), new Request(`http://platform${path}`, init));
  };
  const stream = await ask(RUNTIME_PATHS.events);
  void (async () => {
    let text = "";
    for await (const piece of stream.body?.pipeThrough(new TextDecoderStream()) ?? []) {
      const records = (text + piece).split("\n\n");
      text = records.pop() ?? "";
      events.push(...records.map((record) => JSON.parse(record.replace(/^data: /, ""))));
      for (const look of heard) look();
    }
  })();
  const until = (type: AgentEvent["type"], times = 1) =>
    new Promise<AgentEvent>((resolve) => {
      const look = () => {
        const found = events.filter((event) => event.type === type)[times - 1];
        if (!found) return;
        heard.delete(look);
        resolve(found);
      };
      heard.add(look);
      look();
    });
  return {
    id,
    events,
    until,
    ask,
    prompt: (text: string) => ask(RUNTIME_PATHS.prompt(id), { parts: [{ type: "text", text }] }),
    allow: async (reply: "once" | "always" | "reject") => {},
    tools: () =>
      agents
        .history(id)
        .flatMap(({ parts }) => parts)
        .filter((part): part is RuntimeToolPart => part.type === "tool"),
    reply: () =>
      agents
        .history(id)
        .filter(({ info }) => info.role === "assistant")
        .flatMap(({ parts }) => parts.flatMap((part) => (part.type === "text" ? part.text : [])))
        .join("\n---\n"),
  };
}
