import { afterEach, expect, test, vi } from "vitest";
import type { ToolCall } from "@/lib/records/tool-call";
import { fakeSteps } from "@/store/fake-records";
import { timelineOf } from "../activity/timeline";
import { type DesktopAction, initialDesktopState, reduceDesktop } from "./desktop-state";
import { movedRect, resizedRect, windowRect } from "./geometry";
import { sceneOf } from "./scene";
import { readLayout } from "./stored-layout";

const SCREEN = { width: 1280, height: 800 };
const writeCall = (path: string, ok = true): ToolCall => ({ name: "write", ok, input: `${path}\n\ntext` });
const command: ToolCall = { name: "bash", ok: true, input: "ls" };

afterEach(() => vi.unstubAllGlobals());

function finishedScene(tools: readonly ToolCall[], ...actions: readonly DesktopAction[]) {
  const state = actions.reduce(reduceDesktop, initialDesktopState(readLayout("none"), "s0"));
  return sceneOf(timelineOf(fakeSteps(tools)), state, false);
}

test.each([
  { tools: [writeCall("a.md"), writeCall("b.png"), command], front: "editor", path: "/workspace/b.png" },
  { tools: [writeCall("a.html"), command], front: "browser", path: "/workspace/a.html" },
  { tools: [writeCall("denied.md", false), command], front: "terminal", path: undefined },
])("a finished turn brings $path to the front", ({ tools, front, path }) => {
  expect(finishedScene(tools)).toMatchObject({ frontApp: front, selectedPath: path });
});

test("the result stays when the user clicks into it", () => {
  expect(finishedScene([writeCall("a.html")], { type: "focus", app: "browser" }).htmlFile?.path).toBe(
    "/workspace/a.html",
  );
});

test("a file that was written and edited is listed once", () => {
  const edit = { name: "edit", ok: true, input: '{"filePath": "/workspace/a.md"}' };
  expect(finishedScene([writeCall("a.md"), edit]).recents).toMatchObject([{ verb: "Edited", content: "text" }]);
});

test("a screenshot is not shown as another page", () => {
  const browse = (input: string): ToolCall => ({ name: "bash", ok: true, input: `agent-browser ${input}` });
  const visit = [browse("open a.com"), browse("screenshot a.png"), browse("click @e1")];
  expect(finishedScene(visit)).toMatchObject({ browserUrl: "a.com", screenshot: "/workspace/a.png" });
  expect(finishedScene([...visit, browse("open b.com")])).toMatchObject({ browserUrl: "b.com", screenshot: undefined });
});

test("a closed window returns at its app's next step", () => {
  const close: DesktopAction = { type: "close", app: "terminal", stepId: "s0" };
  expect(finishedScene([command, { name: "lookup" }], close).visibleApps).toEqual(["apps"]);
  expect(finishedScene([command, command], close).visibleApps).toEqual(["terminal"]);
});

test("windows stay within their limits", () => {
  const rect = windowRect("browser", SCREEN);
  expect(movedRect(rect, { x: -500, y: -500 }, SCREEN)).toMatchObject({ l: -64, t: 3.25 });
  expect(movedRect(rect, { x: 500, y: 500 }, SCREEN)).toMatchObject({ l: 90, t: 90 });
  expect(resizedRect(rect, { x: -1, y: 0 }, { x: 500, y: 9 }, SCREEN)).toEqual({ ...rect, l: 49.875, w: 28.125 });
  const tall = { aspect: 8000 / 1280, extra: 108 };
  expect(windowRect("browser", SCREEN, undefined, tall).h).toBe(81.75);
  expect(windowRect("browser", SCREEN, { dx: 0, dy: 0, dw: 0, dh: 1 }, tall).h).toBe(63);
});

test.each([
  { from: "a taller screen", offset: { dx: 0, dy: -6, dw: 0, dh: -54 }, rect: { t: 3.25, h: 27.5 } },
  { from: "a damaged record", offset: { dx: 150, dy: -90, dw: -150 }, rect: { l: 90, t: 3.25, w: 28.125 } },
])("a place from $from keeps the window within reach", ({ offset, rect }) => {
  const actual = windowRect("browser", SCREEN, offset);
  expect({ ...actual, h: Number(actual.h.toFixed(2)) }).toMatchObject(rect);
});

test("a clicked window is gone at a step before its first use, and an opened one stays", () => {
  expect(finishedScene([command], { type: "focus", app: "editor" }).visibleApps).toEqual(["terminal"]);
  expect(finishedScene([command], { type: "open", app: "editor" }).visibleApps).toEqual(["terminal", "editor"]);
});

test.each([
  { path: "/workspace/notes.txt", app: "editor" },
  { path: "/workspace/old.html", app: "browser" },
])("$path, which the user has opened, makes way for the step that they pick", ({ path, app }) => {
  const open: DesktopAction = { type: "openFile", path };
  const tick: DesktopAction = { type: "replayNext", stepId: "s0" };
  const steps = [command, command];
  expect(finishedScene(steps, open, tick).visibleApps).toEqual(["terminal", app]);
  const picked = finishedScene(steps, open, { type: "select", stepId: "s0" });
  expect(picked).toMatchObject({ visibleApps: ["terminal"], editorFile: undefined, htmlFile: undefined });
});

test("only the valid parts of a damaged layout survive", () => {
  const offsets = { browser: { dx: "1", dy: 2 }, editor: { dx: 1, dy: 2, dw: "3" }, apps: { dx: 1e9, dy: 0 } };
  const stored = { offsets, maximized: "x", minimized: 3, closed: { apps: null, files: 1 }, userApps: ["files", "x"] };
  vi.stubGlobal("localStorage", { getItem: () => JSON.stringify(stored) });
  expect(readLayout("b")).toEqual({
    offsets: { editor: { dx: 1, dy: 2 } },
    maximized: null,
    minimized: {},
    closed: { apps: null },
    userApps: ["files"],
  });
});
