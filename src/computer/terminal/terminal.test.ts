import { type ILink, Terminal } from "@xterm/xterm";
import { afterEach, expect, test, vi } from "vitest";
import { installFakeBackend } from "@/store/fake-backend";
import { OutputQueue } from "./output-queue";
import { connectShell } from "./shell-connection";
import { FIRST_TAB_LIST, type TabAction, tabListReducer } from "./tab-list";
import { terminalLinkProvider } from "./terminal-links";

afterEach(() => vi.unstubAllGlobals());

const NEW: TabAction = { type: "new" };

test.each<{ actions: TabAction[]; ids: number[]; activeId: number }>([
  { actions: [{ type: "close", id: 1 }], ids: [2], activeId: 2 },
  { actions: [NEW, NEW, { type: "previous" }, { type: "close", id: 2 }], ids: [1, 3], activeId: 3 },
  { actions: [NEW, NEW, { type: "close", id: 3 }], ids: [1, 2], activeId: 2 },
  { actions: [NEW, NEW, { type: "next" }, { type: "close", id: 2 }], ids: [1, 3], activeId: 1 },
])("after closing a tab, $ids remain and $activeId is active", ({ actions, ...expected }) => {
  const { tabs, activeId } = actions.reduce(tabListReducer, FIRST_TAB_LIST);
  expect({ ids: tabs.map(({ id }) => id), activeId }).toEqual(expected);
});

test("a link ends before trailing punctuation and brackets, and continues in the next row", async () => {
  const terminal = new Terminal({ cols: 20, rows: 5, allowProposedApi: true });
  await new Promise<void>((resolve) => terminal.write("日 http://a.example/x?y=1&z=2. (https://b.example)", resolve));
  const provide = vi.fn<(links: ILink[] | undefined) => void>();
  terminalLinkProvider(terminal).provideLinks(2, provide);
  expect(provide.mock.lastCall?.[0]).toMatchObject([
    { text: "http://a.example/x?y=1&z=2", range: { start: { x: 4, y: 1 }, end: { x: 9, y: 2 } } },
    { text: "https://b.example" },
  ]);
});

test("a shell that is ended while it is being created is deleted and never connected", async () => {
  const backend = installFakeBackend();
  const onStatus = vi.fn();
  const end = connectShell({ writeln() {} } as unknown as Terminal, { botId: "b", threadId: "t" }, onStatus);
  end();
  (await backend.take("POST /api/bots/b/terminal")).respond({ ptyId: "p", threadId: "t", wsUrl: "", cwd: "" });
  await backend.take("DELETE /api/bots/b/terminal/p?threadId=t");
  expect(onStatus.mock.calls).toEqual([["starting", ""]]);
});

test.each(["at once", "later"])("a shell whose socket fails to open %s is deleted", async (when) => {
  class FailingSocket {
    onerror?: () => void;
    onclose?: () => void;
    constructor() {
      if (when === "at once") throw new SyntaxError("Invalid address");
      queueMicrotask(() => [this.onerror?.(), this.onclose?.()]);
    }
  }
  vi.stubGlobal("WebSocket", FailingSocket);
  const backend = installFakeBackend();
  const subscribe = () => ({ dispose() {} });
  const terminal = { writeln() {}, write() {}, onData: subscribe, onResize: subscribe } as unknown as Terminal;
  const onStatus = vi.fn();
  connectShell(terminal, { botId: "b", threadId: "t" }, onStatus);
  (await backend.take("POST /api/bots/b/terminal")).respond({ ptyId: "p", threadId: "t", wsUrl: "", cwd: "" });
  await backend.take("DELETE /api/bots/b/terminal/p?threadId=t");
  expect(onStatus.mock.lastCall?.[0]).toBe("error");
});

test("queued output keeps its order, and an interrupt skips to its end", () => {
  const written: string[] = [];
  const callbacks: (() => void)[] = [];
  const queue = new OutputQueue({
    write(chunk, parsed = () => {}) {
      written.push(String(chunk[0]));
      callbacks.push(parsed);
    },
  });
  for (const letter of "abcd") queue.push(letter.repeat(1024 * 1024));
  callbacks.shift()?.();
  queue.interrupt();
  for (const letter of "efg") queue.push(letter.repeat(1024 * 1024)); // This output was still arriving at the interrupt.
  queue.push("$ ");
  while (callbacks.length > 0) callbacks.shift()?.();
  expect(written).toEqual(["a", "b", "g", "$"]);
});
