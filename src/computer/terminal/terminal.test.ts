import { type ILink, Terminal } from "@xterm/xterm";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installFakeBackend } from "@/store/fake-backend";
import { OutputQueue } from "./output-queue";
import { connectShell } from "./shell-connection";
import { FIRST_TAB_LIST, type TabAction, tabListReducer } from "./tab-list";
import { terminalLinkHandler, terminalLinkProvider } from "./terminal-links";

let page: EventTarget;

beforeEach(() => {
  page = new EventTarget();
  vi.stubGlobal("addEventListener", page.addEventListener.bind(page));
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const SHELL = { botId: "b", threadId: "t" };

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
  terminalLinkProvider(terminal, SHELL).provideLinks(2, provide);
  expect(provide.mock.lastCall?.[0]).toMatchObject([
    { text: "http://a.example/x?y=1&z=2", range: { start: { x: 4, y: 1 }, end: { x: 9, y: 2 } } },
    { text: "https://b.example" },
  ]);
});

test.each(["as text", "behind a text"])(
  "a link to the computer's own localhost, %s, opens the page that is served there, not one of the user's computer",
  async (form) => {
    const terminal = new Terminal({ allowProposedApi: true });
    const url = "http://localhost:5173/app";
    await new Promise<void>((resolve) => terminal.write(url, resolve));
    const openExternal = vi.fn(async () => true);
    vi.stubGlobal("vyr", { openExternal });
    const backend = installFakeBackend();
    if (form === "as text") {
      terminalLinkProvider(terminal, SHELL).provideLinks(1, (links) =>
        links?.[0]?.activate({ button: 0 } as MouseEvent, ""),
      );
    } else {
      const range = { start: { x: 1, y: 1 }, end: { x: 4, y: 1 } };
      terminalLinkHandler(terminal, SHELL).activate({ button: 0 } as MouseEvent, url, range);
    }
    const request = await backend.take("GET /api/bots/b/preview-url?threadId=t&port=5173&path=%2Fapp");
    request.respond({ url: "https://orvane.example/p/box/5173/app", label: "localhost:5173/app" });
    await vi.waitFor(() => expect(openExternal.mock.calls).toEqual([["https://orvane.example/p/box/5173/app"]]));
  },
);

test("a link opens with a click, but not when a part of it is selected or copied", async () => {
  const terminal = new Terminal({ allowProposedApi: true });
  await new Promise<void>((resolve) => terminal.write("https://a.example", resolve));
  const openExternal = vi.fn(async () => true);
  vi.stubGlobal("vyr", { openExternal });
  const release = (button: number) =>
    terminalLinkProvider(terminal, SHELL).provideLinks(1, (links) =>
      links?.[0]?.activate({ button } as MouseEvent, ""),
    );
  release(2);
  const selection = vi.spyOn(terminal, "getSelection").mockReturnValue("example");
  release(0);
  expect(openExternal).not.toHaveBeenCalled();
  selection.mockReturnValue("");
  release(0);
  expect(openExternal).toHaveBeenCalledOnce();
});

test("a shell that is ended while it is being created is deleted and never connected", async () => {
  const backend = installFakeBackend();
  const onStatus = vi.fn();
  const end = connectShell({ writeln() {} } as unknown as Terminal, SHELL, onStatus);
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
  connectShell(terminal, SHELL, onStatus);
  (await backend.take("POST /api/bots/b/terminal")).respond({ ptyId: "p", threadId: "t", wsUrl: "", cwd: "" });
  await backend.take("DELETE /api/bots/b/terminal/p?threadId=t");
  expect(onStatus.mock.lastCall?.[0]).toBe("error");
});

test.each([
  { sign: "the network has changed", hasEnded: false },
  { sign: "Enter shows no effect", hasEnded: false },
  { sign: "the network has changed", hasEnded: true },
])(
  "a shell whose connection is dead is connected again when $sign (has ended: $hasEnded)",
  async ({ sign, hasEnded }) => {
    vi.useFakeTimers();
    class FakeSocket {
      static readonly OPEN = 1;
      readonly readyState = FakeSocket.OPEN;
      readonly url: string;
      onopen?: () => void;
      onclose?: (() => void) | null;
      readonly send = vi.fn();
      constructor(url: string) {
        this.url = url;
        sockets.push(this);
      }
      close() {
        this.onclose?.();
      }
    }
    const sockets: FakeSocket[] = [];
    vi.stubGlobal("WebSocket", FakeSocket);
    const backend = installFakeBackend();
    const onData = vi.fn(() => ({ dispose() {} }));
    const terminal = { writeln() {}, write() {}, onData, onResize: onData } as unknown as Terminal;
    const onStatus = vi.fn();
    connectShell(terminal, SHELL, onStatus);
    const pty = { ptyId: "p", threadId: "t", wsUrl: "ws://expired", cwd: "" };
    (await backend.take("POST /api/bots/b/terminal")).respond(pty);
    await vi.waitFor(() => expect(sockets).toHaveLength(1));
    sockets[0]?.onopen?.();
    await backend.take("PATCH /api/bots/b/terminal/p");
    const [[type]] = onData.mock.calls as unknown as [[(text: string) => void]];
    if (sign.startsWith("Enter")) type("\r");
    else page.dispatchEvent(new Event("online"));
    vi.advanceTimersByTime(3000);
    const request = await backend.take("PATCH /api/bots/b/terminal/p");
    request.respond({ wsUrl: "ws://fresh" }, hasEnded ? 404 : 200);
    if (hasEnded) return vi.waitFor(() => expect(onStatus.mock.lastCall?.[0]).toBe("closed"));
    await vi.waitFor(() => expect(sockets.map(({ url }) => url)).toEqual(["ws://expired", "ws://fresh"]));
    sockets[0]?.onclose?.();
    sockets[1]?.onopen?.();
    type("ls");
    expect(sockets[1]?.send).toHaveBeenCalledOnce();
    expect(onStatus.mock.lastCall?.[0]).toBe("connected");
  },
);

test("control characters are removed from pasted text, because they could end the paste and run the rest as commands", async () => {
  const send = vi.fn((_bytes: Uint8Array) => {});
  class OpenSocket {
    static readonly OPEN = 1;
    readonly readyState = OpenSocket.OPEN;
    readonly send = send;
  }
  vi.stubGlobal("WebSocket", OpenSocket);
  const backend = installFakeBackend();
  const onData = vi.fn((_type: (text: string) => void) => ({ dispose() {} }));
  const terminal = { writeln() {}, onData, onResize: () => ({ dispose() {} }) } as unknown as Terminal;
  connectShell(terminal, SHELL, () => {});
  (await backend.take("POST /api/bots/b/terminal")).respond({ ptyId: "p", threadId: "t", wsUrl: "ws://a", cwd: "" });
  await vi.waitFor(() => expect(onData).toHaveBeenCalled());
  for (const input of ["\x1b[200~ls\x1b[201~\r\trm é\x03\r\x1b[201~", "\x1b[A"]) onData.mock.lastCall?.[0](input);
  const sent = send.mock.calls.map(([bytes]) => new TextDecoder().decode(bytes));
  expect(sent).toEqual(["\x1b[200~ls[201~\r\trm é\r\x1b[201~", "\x1b[A"]);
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
