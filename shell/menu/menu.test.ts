import { expect, test, vi } from "vitest";
import type { Menu, MenuItem } from "../host/menu-bar/menu";
import { buildMenu, type MenuActions } from "./app-menu";
import { pasteMenuItem } from "./paste-item";
import { buildApplicationMenu, type ServerActions } from "./server-menu";

/** Records the name and arguments of each action. */
const calls: unknown[][] = [];
const actions = new Proxy({} as MenuActions & ServerActions, {
  get:
    (_target, name) =>
    (...parameters: unknown[]) =>
      calls.push([name, ...parameters]),
});
const labels = (menus: readonly Menu[]) => menus.map(({ label }) => label);
const itemsOf = (menus: readonly Menu[], label: string) =>
  (menus.find((menu) => menu.label === label)?.items ?? []).filter((item): item is MenuItem => item !== "separator");

test("over code mode the View menu is code's, and on macOS the File menu is gone", () => {
  const codeView = [{ label: "Back to Orvane", click() {} }];
  const build = (platform: string, code?: Menu["items"]) =>
    buildMenu(actions, { platform, title: "App", codeView: code });
  expect(labels(build("linux"))).toEqual(["File", "Edit", "View", "Window", "Help"]);
  expect(labels(build("darwin"))).toEqual(["App", "File", "Edit", "View", "Window", "Help"]);
  expect(labels(build("darwin", codeView))).toEqual(["App", "Edit", "View", "Window", "Help"]);
  expect(labels(build("linux", codeView))).toContain("File");
  expect(itemsOf(build("linux", codeView), "View")).toEqual(codeView);
});

test("the Server menu marks the active server, and only that one can be forgotten", () => {
  const servers = [{ id: "s1", name: "Garden", origin: "https://garden.example:8443" }];
  const serverItems = (activeId: string) =>
    itemsOf(buildApplicationMenu(servers, activeId, actions, { platform: "linux", title: "App" }), "Server");
  const checkedItems = (activeId: string) =>
    serverItems(activeId)
      .filter(({ isChosen }) => isChosen)
      .map(({ label }) => label);
  expect(checkedItems("local")).toEqual(["Local (this computer)"]);
  expect(checkedItems("s1")).toEqual(["Garden — garden.example:8443"]);
  expect(serverItems("local").at(-1)).toMatchObject({ label: "Forget Server", isEnabled: false });
  const forget = serverItems("s1").at(-1);
  expect(forget).toMatchObject({ label: "Forget “Garden”", isEnabled: true });
  forget?.click();
  serverItems("s1")
    .find(({ id }) => id === "organization-sign-in")
    ?.click();
  expect(calls).toEqual([["forget", "s1"], ["signInWithOrganization"]]);
});

test.each([
  { isEditable: true, canPaste: true, formats: [], isEnabled: true },
  { isEditable: true, canPaste: false, formats: ["text/uri-list"], isEnabled: true },
  { isEditable: true, canPaste: false, formats: ["text/html"], isEnabled: false },
  { isEditable: false, canPaste: true, formats: ["text/uri-list"], isEnabled: false },
  { isEditable: true, canPaste: false, formats: undefined, isEnabled: false }, // An unreadable clipboard.
])("Paste is enabled where text, a file or an image can go: %j", ({ formats, isEnabled, ...click }) => {
  const clipboard = {
    formats() {
      if (!formats) throw new Error("denied");
      return formats;
    },
    hasImage: () => false,
  };
  const paste = vi.fn();
  const item = pasteMenuItem(click, clipboard, { paste });
  expect(item.isEnabled).toBe(isEnabled);
  item.click();
  expect(paste).toHaveBeenCalledOnce();
});
