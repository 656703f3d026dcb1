// @vitest-environment happy-dom
import { act } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { fakeBot, installFakeBackend } from "@/store/fake-backend";
import { button, click, fill, renderPage } from "@/ui/test-page";
import { MemorySection } from "./memory-section";
import { type Memory, useMemory } from "./use-memory";

const OVERVIEW = "GET /api/bots/b/memory";
const FILE = "GET /api/bots/b/memory/file?path=MEMORY.md";

const BOT = fakeBot("b", { name: "Ada" });

let memory: Memory;

function Panel({ bot = BOT }) {
  memory = useMemory(bot, true);
  return null;
}

afterEach(() => vi.unstubAllGlobals());

test("a save that ends after the panel has closed leaves no unsaved text behind", async () => {
  const { take } = installFakeBackend();
  const respondTo = async (route: string, json: object) => {
    const request = await take(route);
    await act(async () => request.respond(json));
  };
  const panel = await renderPage(<Panel />);
  await respondTo(FILE, { text: "old", hash: "1" });
  await respondTo(OVERVIEW, {});
  await act(async () => memory.dispatch({ type: "typed", text: "mine" }));
  let saving: Promise<void> | undefined;
  await act(async () => {
    saving = memory.file && memory.save(memory.file, "1");
  });
  await panel.unmount();
  await respondTo("PUT /api/bots/b/memory/file", { hash: "2", overview: {} });
  await saving;

  const reopened = await renderPage(<Panel />);
  expect(memory.file).toBeUndefined();
  await respondTo(FILE, { text: "mine, and the bot's", hash: "3" });
  await respondTo(OVERVIEW, {});
  expect(memory.file).toEqual({ path: "MEMORY.md", text: "mine, and the bot's", hash: "3", dirty: false });
  await reopened.unmount();
});

test("what the bot writes while its memory is open appears after the turn, but not in place of typed text", async () => {
  const { take } = installFakeBackend();
  const load = async (text: string) => {
    for (const route of [FILE, OVERVIEW]) {
      const request = await take(route);
      await act(async () => request.respond({ text, hash: text }));
    }
  };
  const afterTurns = (turns: number) => {
    const state = { createdAt: 0, updatedAt: 0, busy: false, activity: "idle" } as const;
    const thread = { threadId: "t", title: "Tea", ...state, usage: { turns, input: 1, output: 1 } };
    return <Panel bot={{ ...BOT, tasks: [thread] }} />;
  };
  const page = await renderPage(afterTurns(1));
  await load("old");
  await page.rerender(afterTurns(2));
  await load("the bot's");
  expect(memory.file?.text).toBe("the bot's");
  await act(async () => memory.dispatch({ type: "typed", text: "mine" }));
  await page.rerender(afterTurns(3));
  await (await take(OVERVIEW)).respond({});
  expect(memory.file?.text).toBe("mine");

  await act(async () => void (memory.file && memory.save(memory.file, "the bot's")));
  const save = await take("PUT /api/bots/b/memory/file");
  await act(async () => save.respond({ current: "newer", currentHash: "newer" }, 409));
  await act(async () => void memory.showBotsVersion("MEMORY.md"));
  expect(memory).toMatchObject({ file: { text: "newer" }, drafts: [{ text: "mine" }] });
  const newest = await take(FILE);
  await act(async () => newest.respond({ text: "written since the conflict", hash: "newest" }));
  expect(memory.file).toMatchObject({ text: "written since the conflict", hash: "newest" });
  await page.unmount();
});

test("the name of a new topic stays in its field until the topic has opened; then the topic's text has the focus", async () => {
  const { take } = installFakeBackend();
  const respondTo = async (route: string, json: object, status?: number) => {
    const request = await take(route);
    await act(async () => request.respond(json, status));
  };
  const page = await renderPage(<MemorySection bot={fakeBot("c")} active />);
  await respondTo("GET /api/bots/c/memory/file?path=MEMORY.md", { text: "", hash: "1" });
  await respondTo("GET /api/bots/c/memory", { workspacePath: "/memory", index: {}, topics: [], logs: [] });
  const field = document.querySelector("input");
  await fill("clients");
  for (const { status, typed } of [
    { status: 409, typed: "clients" },
    { status: 200, typed: "" },
  ]) {
    await click(button("New topic"));
    await respondTo("GET /api/bots/c/memory/file?path=clients.md", { text: "", hash: "1", error: "Asleep" }, status);
    expect(field?.value).toBe(typed);
    expect(document.activeElement?.getAttribute("aria-label") === "Memory file clients.md").toBe(status === 200);
  }
  await page.unmount();
});

test("the memory of a bot without an own thread does not look empty: others may have filled it", async () => {
  const { take } = installFakeBackend();
  const reason = "Send this bot a message first";
  const page = await renderPage(<MemorySection bot={fakeBot("d", { threadId: "" })} active />);
  for (const [route, json, status] of [
    ["GET /api/bots/d/memory/file?path=MEMORY.md", { error: reason }, 409],
    ["GET /api/bots/d/memory", { index: {}, topics: [], logs: [], canRevert: false, revertUnavailableReason: reason }],
  ] as const) {
    const request = await take(route);
    await act(async () => request.respond(json, status));
  }
  expect(document.body.textContent.split(reason)).toHaveLength(2);
  expect(document.body.textContent).not.toContain("None yet");
  await page.unmount();
});
