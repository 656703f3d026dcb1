import { mkdtempSync, realpathSync, rmSync } from "node:fs";
import { createRequire } from "node:module";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { DesignAgentEvent, DesignPromptInput } from "@shared/design-agent/turns";
import { afterAll, expect, onTestFinished, test, vi } from "vitest";
import { CODE_FOLDER } from "../scripts/code-targets.mjs";
import { createDesignAgent } from "../shell/design/agent/design-agent";
import { createDaemonConnection } from "../shell/design/agent/engine/daemon-connection";
import { createDesignChats } from "../shell/design/agent/engine/design-chats";
import { createDesignEngine } from "../shell/design/agent/engine/design-engine";
import { createDesignStore } from "../shell/design/design-store";

/** The code application's modules, as the shell loads them. They start the real daemon in a process of its own. */
const load = createRequire(join(CODE_FOLDER, "packages/zoravar/dist/main.js"));
const home = realpathSync(mkdtempSync(join(tmpdir(), "design-runs-")));
process.env.HAVREL_HOME = join(home, "code");

afterAll(async () => {
  await load("./daemon/daemon-manager").stopDaemon("quit");
  rmSync(home, { recursive: true });
});

async function setUp({ stallMs }: { readonly stallMs?: number } = {}) {
  const store = createDesignStore({ userDataDir: home });
  const folder = await store.adopt(mkdtempSync(join(home, "design-")));
  const client = createDaemonConnection(async () => {
    await load("./daemon/daemon-manager").prewarmDaemon();
    return { require: load };
  });
  const log = vi.fn();
  const toolServer = async () => ({ url: "http://127.0.0.1:9/mcp" });
  const chats = createDesignChats({ client, toolServer, log });
  const engine = createDesignEngine({ client, chats, signIn: async () => {}, stallMs, log });
  const agent = createDesignAgent({ resolveFolder: store.resolve, engine, log });
  onTestFinished(async () => (await client()).close());

  function prompt(text: string, options: Partial<DesignPromptInput> = {}) {
    const events: DesignAgentEvent[] = [];
    const input = { folder, agent: "orvane-local", model: "local-fast", request: "r", prompt: text, ...options };
    const started = agent.prompt(input, (event) => events.push(event));
    const eventOf = async <Type extends DesignAgentEvent["type"]>(type: Type) => {
      await vi.waitUntil(() => events.some((event) => event.type === type), { timeout: 20_000 });
      return events.find((event): event is Extract<DesignAgentEvent, { type: Type }> => event.type === type)!;
    };
    const reply = () => events.map((event) => (event.type === "text" ? event.text : "")).join("");
    return { started, events, eventOf, reply, done: () => eventOf("done") };
  }
  return { folder, agent, client, chats, prompt, log };
}

test("a turn streams, and a follow-up continues its chat", async () => {
  const { prompt } = await setUp();
  const first = prompt("say: one two three");
  const { sessionId, error } = await first.done();
  expect([first.reply(), error]).toEqual(["one two three", null]);
  const next = prompt("say: four", { sessionId });
  expect(await next.done()).toMatchObject({ sessionId, error: null, request: "r" });
  expect(next.reply()).toBe("four");
});
