import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { ChannelHandler, CodePage, WindowChrome } from "@shared/code/desktop-modules";
import { afterAll, expect, test, vi } from "vitest";
import { codeChatLink, isCodeLink } from "./chat-link";
import { refreshInstalledCli } from "./command-line";
import { CODE_ORIGIN, serveCodePage } from "./page-files";
import { PopOuts, popOutRequest } from "./pop-outs";
import { ChromeSwap } from "./window-chrome";

const root = mkdtempSync(join(tmpdir(), "code-host-"));
const bundled = join(root, "orvane-code/bin/orvane-ide");
mkdirSync(join(bundled, ".."), { recursive: true });
mkdirSync(join(root, "page"));
for (const [file, text] of [
  [bundled, ""],
  [join(root, "page/index.html"), "index"],
  [join(root, "secret.js"), "secret"],
] as const)
  writeFileSync(file, text);
afterAll(() => rmSync(root, { recursive: true }));

test.each([
  ["/settings/general", 200, "index"],
  ["/x/index.html?a=1#b", 307, `${CODE_ORIGIN}/x?a=1#b`],
  ["/index.html", 307, `${CODE_ORIGIN}/`],
  ["/%2e%2e%2fsecret.js", 404, "Not found"],
  ["/%2e%2e/secret.js", 404, "Not found"],
  ["/%E0%A4%A", 404, "Not found"],
  ["/a%00.js", 404, "Not found"],
])("the page path %s gives %i", async (path, status, expected) => {
  const response = await serveCodePage(join(root, "page"), new Request(CODE_ORIGIN + path));
  expect([response.status, response.headers.get("location") ?? (await response.text())]).toEqual([status, expected]);
});

test("links and pop-out routes are validated", () => {
  const id = "0A1B2C3D-0000-4000-8000-00000000000F";
  expect(codeChatLink(id, id)).toBe(`orvane-ide://open?project=${id}&session=${id}`.toLowerCase());
  expect(codeChatLink(id, `${id}&folder=/`)).toBeNull();
  expect(["orvane-ide://app/x", "orvane-ide://app"].map(isCodeLink)).toEqual([false, true]);
  const accepts = (route: string, dockBack: unknown = {}) => popOutRequest.safeParse({ route, dockBack }).success;
  expect(accepts("/h/s/workspace/w?open=a")).toBe(true);
  for (const route of ["/h/s/workspace/w?open=a&b=1", "/h/s/workspace/", "/h/s/workspace/a b"])
    expect(accepts(route)).toBe(false);
  for (const dockBack of [[], null]) expect(accepts("/h/s/workspace/w", dockBack)).toBe(false);
});

test("a pop-out that reloads finds what was typed in it, and a reloaded main page its pop-outs", async () => {
  const handlers = new Map<string, ChannelHandler>();
  const origin: CodePage = { id: 1, send: vi.fn() };
  const page: CodePage = { id: 2, send: vi.fn() };
  const mainWindow = { bounds: async () => ({ x: 0, y: 0, width: 900, height: 700 }), focus() {} };
  const popOuts = new PopOuts(mainWindow, async () => ({ page, closed: new Promise(() => {}) }) as never);
  popOuts.register({ handle: (channel: string, handler: ChannelHandler) => handlers.set(channel, handler) } as never);
  const invoke = (from: CodePage, name: string, parameter?: object) =>
    handlers.get(`orvane:window:${name}`)?.(from, parameter);

  const drafts = { "draft.a": "Typed before", "draft.b": "Other" };
  await invoke(origin, "popOutPane", { route: "/h/s/workspace/w?open=a", dockBack: { agentId: "a" }, drafts });
  const changed = { key: "draft.a", text: "Typed before and after" };
  invoke(page, "shareDraft", changed);
  expect(invoke(page, "paneDrafts")).toEqual({ ...drafts, "draft.a": changed.text });
  expect([invoke(origin, "openPanes"), invoke(page, "openPanes")]).toEqual([[{ agentId: "a" }], []]);
  expect(origin.send).toHaveBeenCalledExactlyOnceWith("havrel:event:pane-draft", changed);
});

test("closing a pop-out leaves a main window in the tray there, unless the chat is docked back", async () => {
  const handlers = new Map<string, ChannelHandler>();
  const origin: CodePage = { id: 1, send: vi.fn() };
  const page: CodePage = { id: 2, send: vi.fn() };
  const focus = vi.fn();
  const bounds = async () => ({ x: 0, y: 0, width: 900, height: 700 });
  const mainWindow = { bounds, focus, isOutOfSight: async () => true };
  let close = () => {};
  const popOuts = new PopOuts(mainWindow, async () => {
    const closed = new Promise<void>((resolve) => {
      close = resolve;
    });
    return { page, closed, close: () => close() } as never;
  });
  popOuts.register({ handle: (channel: string, handler: ChannelHandler) => handlers.set(channel, handler) } as never);
  const open = () =>
    handlers.get("orvane:window:popOutPane")?.(origin, { route: "/h/s/workspace/w?open=a", dockBack: {} });
  await open();
  close();
  await vi.waitFor(() => expect(origin.send).toHaveBeenCalled());
  await new Promise((resolve) => setTimeout(resolve));
  expect(focus).not.toHaveBeenCalled();
  await open();
  handlers.get("orvane:window:dockBackPane")?.(page);
  expect(focus).toHaveBeenCalled();
});

test("a link to a chat that has its own window brings that window in front of the main one", async () => {
  const handlers = new Map<string, ChannelHandler>();
  const focused: string[] = [];
  const mainWindow = {
    bounds: async () => ({ x: 0, y: 0, width: 900, height: 700 }),
    async focus() {
      await new Promise((resolve) => setTimeout(resolve));
      focused.push("main");
    },
  };
  const openWindow = async (route: string) =>
    ({ page: { id: route }, closed: new Promise(() => {}), focus: () => focused.push(route) }) as never;
  const popOuts = new PopOuts(mainWindow, openWindow);
  popOuts.register({ handle: (channel: string, handler: ChannelHandler) => handlers.set(channel, handler) } as never);
  const routes = ["a", "b"].map((agentId) => `/h/s/workspace/w?open=${agentId}`);
  for (const route of routes)
    await handlers.get("orvane:window:popOutPane")?.({ id: 1, send() {} }, { route, dockBack: {} });
  await popOuts.showChat("elsewhere");
  await popOuts.showChat("b");
  expect(focused).toEqual(["main", routes[1]]);
});

test.each([
  { platform: "darwin", target: "/old/orvane-code/bin/orvane-ide", installs: 1 },
  { platform: "win32", target: "C:\\old\\Orvane-Code\\bin\\orvane-ide.cmd", installs: 1 },
  { platform: "darwin", target: "/Applications/Standalone.app/bin/orvane-ide", installs: 0 },
  { platform: "darwin", target: bundled, installs: 0 },
  { platform: "linux", target: "/old/orvane-code/bin/orvane-ide", installs: 0 },
])(
  "a command on $platform that points at $target is installed $installs times",
  async ({ platform, target, installs }) => {
    const installed = join(root, crypto.randomUUID());
    if (platform === "win32") writeFileSync(installed, `set "BUNDLED_CLI=${target}"`);
    else symlinkSync(target, installed);
    const installCli = vi.fn(async () => {});
    await refreshInstalledCli({ cliPaths: () => ({ installed, bundled }), installCli }, platform);
    expect(installCli).toHaveBeenCalledTimes(installs);
  },
);

test("code's chrome applies only while it shows, and the window's own comes back", () => {
  const own = { backgroundColor: "#111", buttonPosition: { x: 1, y: 1 } };
  let current: WindowChrome = own;
  const swap = new ChromeSwap({ readChrome: () => current, writeChrome: (chrome) => (current = chrome) });
  swap.withControls = (chrome) => ({ ...chrome, buttonPosition: { x: 9, y: 9 } });
  swap.setCodeChrome({ backgroundColor: "#222" });
  expect(current).toBe(own);
  swap.applyCodeChrome();
  swap.applyCodeChrome();
  expect(current).toEqual({ backgroundColor: "#222", buttonPosition: { x: 9, y: 9 } });
  swap.restoreOrvaneChrome();
  expect(current).toBe(own);
});
