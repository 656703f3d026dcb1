import type { AgentEvent } from "@shared/runtime/events";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import type { SessionHandle } from "@/orvane/sdk/session/session-handle";
import { canSandbox } from "../platform/computer/start-for-tests";
import { type RunningApp, startApp } from "./app";

/** An in-page fixture: a new thread of the first bot, with the events of its runtime. */
interface Thread {
  readonly session: SessionHandle;
  readonly events: AgentEvent[];
  readonly gaps: number[];
  /** The automatic reply to every permission request. */
  reply: "once" | "reject";
  /** Waits for the next event of this type. Each event resolves one caller only. */
  next(type: AgentEvent["type"]): Promise<AgentEvent>;
  history(): Promise<readonly RuntimeMessage[]>;
}

declare global {
  interface Window {
    openThread(): Promise<Thread>;
  }
}

let app: RunningApp;
let page: Page;

beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await prepare();
});
afterAll(() => app?.stop());
beforeEach(() => app.setFaults({ pace: 1 }));

async function prepare(): Promise<void> {
  await page.waitForFunction(() => window.orvaneSdk);
  await page.evaluate(() => {
    if (!window.orvaneSdk) throw new Error("The SDK client is not exposed on this page");
    const sdk = window.orvaneSdk;
    window.openThread = async () => {
      const [bot] = (await sdk.projects.list()) as { project_id: string }[];
      const project = bot?.project_id ?? "";
      const { session_id } = (await sdk.projects.createSession(project)) as { session_id: string };
      const session = sdk.session(project, session_id);
      const events: AgentEvent[] = [];
      const gaps: number[] = [];
      const waiting: { type: string; found: (event: AgentEvent) => void }[] = [];
      const thread: Thread = {
        session,
        events,
        gaps,
        reply: "once",
        next: (type) => new Promise((found) => waiting.push({ type, found })),
        async history() {
          const { opencodeSessionId: sessionID } = await session.ensureReady();
          return (await session.runtime.messages({ sessionID })).data ?? [];
        },
      };
      const connected = thread.next("server.connected");
      await session.stream({
        onGapRehydrate: (gap) => void gaps.push(gap),
        onEvent(event) {
          events.push(event);
          if (event.type === "permission.asked") {
            void session.runtime.replyToPermission({ requestID: event.properties.id, reply: thread.reply });
          }
          const index = waiting.findIndex(({ type }) => type === event.type);
          if (index >= 0) waiting.splice(index, 1)[0]?.found(event);
        },
      });
      await connected; // Otherwise the first events of a fast reply would be missed.
      return thread;
    };
  });
}

test("files with any name are written, read back byte for byte, renamed and removed", async () => {
  const result = await page.evaluate(async () => {
    const { session } = await window.openThread();
    const { files } = session;
    const name = `it's "50%" #1.bin`;
    const bytes = crypto.getRandomValues(new Uint8Array(60_000));
    const large = new Blob(Array.from({ length: 100 }, () => new Uint8Array(1024 * 1024)));
    await files.write(`notes/${name}`, bytes);
    await files.write(`notes/${name}`, bytes);
    const read = new Uint8Array(await (await files.readBlob(`notes/${name}`)).arrayBuffer());
    await files.rename(`notes/${name}`, "notes/b.bin");
    await files.write("large.bin", large);
    const listed = (await files.list("notes")).map((file) => file.path);
    await files.remove("notes/b.bin");
    return {
      isSame: read.length === bytes.length && read.every((byte, index) => byte === bytes[index]),
      listed,
      left: await files.list("notes"),
      largeSize: (await files.readBlob("large.bin")).size,
      escape: await files.read("../../etc/passwd").then(
        () => "read",
        (error) => error.status,
      ),
    };
  });
  expect(result).toMatchObject({ isSame: true, listed: ["/workspace/notes/b.bin"], left: [], largeSize: 104_857_600 });
  expect(result.escape).toBeGreaterThanOrEqual(400);
});

test("a terminal runs full-screen programs and can be resized", async () => {
  const screen = await page.evaluate(async () => {
    const { session } = await window.openThread();
    const { id } = await session.terminals.create({ title: "Shell", cwd: "/workspace", env: { TERM: "xterm" } });
    await session.terminals.update(id, { size: { cols: 91, rows: 33 } });
    const socket = new WebSocket(await session.terminals.socketUrl(id));
    socket.binaryType = "arraybuffer";
    let text = "";
    const decoder = new TextDecoder();
    socket.onmessage = ({ data }) => {
      text += typeof data === "string" ? data : decoder.decode(data, { stream: true });
    };
    const waitForOutput = async (wanted: RegExp) => {
      while (!wanted.test(text)) await new Promise((resolve) => setTimeout(resolve, 50));
    };
    await new Promise((resolve) => socket.addEventListener("open", resolve));
    socket.send("stty size\n");
    await waitForOutput(/33 91/);
    socket.send("top\n");
    await waitForOutput(/load average/);
    socket.send("q");
    await session.terminals.remove(id);
    return text;
  });
  expect(screen).toContain("load average");
});

test("two subscribers share one connection; when it is cut, the gap is reported and nothing is lost", async () => {
  await app.setFaults({});
  const streams: string[] = [];
  page.on("request", (request) => request.url().includes("/global/event") && streams.push(request.url()));
  const thread = await page.evaluateHandle(async () => {
    const opened = await window.openThread();
    const second: AgentEvent[] = [];
    await opened.session.stream({ onEvent: (event) => void second.push(event) });
    opened.events.length = 0; // Compares only the events that both subscribers receive.
    const begun = opened.next("message.part.delta");
    await opened.session.send("think for 1 second\nanswer in 300 words\nrun `echo the end`");
    await begun;
    return { ...opened, second };
  });
  expect(streams).toHaveLength(1);
  await app.setFaults({ eventStream: "cut" });
  await expect.poll(() => thread.evaluate(({ gaps }) => gaps.length)).toBeGreaterThan(0);
  await app.setFaults({});
  const result = await thread.evaluate(async ({ events, second, session, history }) => {
    const isOver = async () => (await history()).at(-1)?.info.finish === "stop";
    while (!(await isOver())) await new Promise((resolve) => setTimeout(resolve, 300));
    const messages = await history();
    const parts = messages.flatMap((message) => message.parts);
    return {
      isSharedAlike: JSON.stringify(events) === JSON.stringify(second),
      kinds: [...new Set(parts.map(({ type }) => type))].sort(),
      isUnique: new Set(parts.map(({ id }) => id)).size === parts.length,
      words: parts.flatMap((part) => (part.type === "text" ? part.text.split(/\s+/) : [])).length,
      title: ((await session.get()) as { name: string }).name,
    };
  });
  expect(result).toMatchObject({ isSharedAlike: true, isUnique: true, kinds: ["reasoning", "text", "tool"] });
  expect(result.words).toBeGreaterThan(300);
  expect(result.title).not.toBe("");
});

test("a denied deletion keeps the file, and abort kills a command with its children", async () => {
  const result = await page.evaluate(async () => {
    const thread = await window.openThread();
    const { session } = thread;
    await session.files.write("kept.txt", "here");
    thread.reply = "reject";
    const refused = thread.next("session.idle");
    await session.send("delete `kept.txt`");
    await refused;
    thread.reply = "once";
    const fileNames = async () => (await session.files.list(".")).map(({ name }) => name);
    await session.send("run `(touch begun; until [ -e go ]; do sleep 0.1; done; touch late.txt) & sleep 60`");
    while (!(await fileNames()).includes("begun")) await new Promise((resolve) => setTimeout(resolve, 100));
    const stopped = thread.next("session.idle");
    await session.abort();
    await stopped;
    await session.files.write("go", "A child that still lives goes on now");
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return fileNames();
  });
  expect(result).toContain("kept.txt");
  expect(result).not.toContain("late.txt");
});

test.runIf(await canSandbox())("sites that two threads serve on the same port both open in the browser", async () => {
  const addresses = await page.evaluate(() =>
    Promise.all(
      ["one", "two"].map(async (text) => {
        const thread = await window.openThread();
        await thread.session.files.write("site/index.html", `<h1>${text}</h1>`);
        const ended = thread.next("session.idle");
        await thread.session.send("serve `site` on port 3000");
        await ended;
        return thread.session.proxyUrl("http://localhost:3000/");
      }),
    ),
  );
  const site = await app.context.newPage();
  const headings = [];
  for (const address of addresses) {
    await site.goto(address);
    headings.push(await site.locator("h1").textContent());
  }
  expect(headings).toEqual(["one", "two"]);
  await site.close();
});

test("a prompt to a sleeping computer is rejected at once, and runs once when resent", async () => {
  const result = await page.evaluate(async () => {
    const { session, history } = await window.openThread();
    const { runtime } = session;
    const { opencodeSessionId: sessionID } = await session.ensureReady();
    const record = (await session.get()) as { session_id: string; project_id: string };
    await window.orvaneSdk!.session(record.project_id, record.session_id).stop();
    const parts = [{ type: "text", text: "run `echo once >> count.txt`" }] as const;
    const asleep = await runtime.prompt({ sessionID, parts });
    await session.start(30_000);
    const awake = await runtime.prompt({ sessionID, parts });
    while ((await history()).at(-1)?.info.finish !== "stop") await new Promise((resolve) => setTimeout(resolve, 100));
    const count = (await session.files.read("count.txt")).content;
    return { asleep: asleep.response?.status, awake: awake.error, count, messages: (await history()).length };
  });
  expect(result).toMatchObject({ asleep: 503, awake: undefined, count: "once\n" });
});

test("a thread's name, files and history survive a full restart", async () => {
  const place = await page.evaluate(async () => {
    const { session, next } = await window.openThread();
    await session.files.write("kept.txt", "still here");
    const ended = next("session.idle");
    await session.send("say:\nRemember me");
    await ended;
    await session.update({ name: "Memories" });
    return (await session.get()) as { session_id: string; project_id: string };
  });
  await app.restart();
  await page.reload();
  await prepare();
  const result = await page.evaluate(async ({ project_id, session_id }) => {
    const session = window.orvaneSdk!.session(project_id, session_id);
    const asleep = await session.get();
    const transcript = (await session.transcriptSync()) as { messages: RuntimeMessage[] };
    const texts = transcript.messages.flatMap(({ parts }) =>
      parts.flatMap((part) => (part.type === "text" ? part.text : [])),
    );
    return { asleep, texts, file: (await session.files.read("kept.txt")).content, awake: await session.get() };
  }, place);
  expect(result.asleep).toMatchObject({ status: "stopped", custom_name: "Memories" });
  expect(result.texts.join("\n")).toContain("Remember me");
  expect(result).toMatchObject({ file: "still here", awake: { status: "running" } });
});
