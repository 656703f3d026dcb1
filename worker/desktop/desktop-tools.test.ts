import { readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { type TestedTools, testTools } from "../tools/context-for-tests";
import { createDesktopTools } from "./desktop-tools";
import { startDriver } from "./driver";

/** A fake driver: a note app with three controls, in front of the user's browser. It logs its requests. */
const DRIVER = String.raw`
const area = (x, y, w, h) => ({ x, y, w, h });
const controls = [
  { id: 1, role: "Edit", name: "Title", value: "old", enabled: true, ...area(120, 140, 200, 20) },
  { id: 2, role: "Button", name: "Save", value: "", enabled: true, ...area(400, 140, 60, 20) },
  { id: 3, role: "Password Edit", name: "Code", value: "", enabled: true, ...area(120, 180, 200, 20) },
];
const windows = [
  { id: 10, title: "Notes", app: "notes", process: 1, isFocused: true, ...area(100, 100, 720, 600) },
  { id: 12, title: "Choose a folder", app: "chrome", process: 99, isFocused: false, ...area(1100, 0, 400, 200) },
  { id: 11, title: "Inbox", app: "chrome", process: 2, isFocused: false, ...area(0, 0, 1500, 800) },
  { id: 13, title: "Orvane - Google Chrome", app: "chrome", process: 2, isFocused: false, ...area(0, 0, 1500, 800) },
];
let focused;
const handlers = {
  displays: () => [area(0, 0, 2880, 1800), area(2880, 0, 1440, 900)],
  capture: ({ w, h, maxWidth, maxHeight }) => {
    const scale = Math.min(1, maxWidth / w, maxHeight / h);
    return { image: "/9j/", width: Math.round(w * scale), height: Math.round(h * scale) };
  },
  readText: ({ x, y }) => [
    { text: "Save as a copy", ...area(x + 10, y + 200, 140, 20) },
    { text: "Save", ...area(x + 300, y + 40, 60, 20) },
  ],
  windows: () => {
    const front = require("node:fs").existsSync(process.argv[1] + ".front");
    if (front) for (const one of windows) one.isFocused = one.id === 12;
    return windows;
  },
  controls: () => controls,
  focusWindow: ({ window }) => { for (const one of windows) one.isFocused = one.id === window; },
  focusControl: ({ control }) => { focused = controls[control - 1]; },
  keys: ({ keys }) => { if (keys.includes("a")) focused.value = ""; },
  typeText: ({ text }) => { if (focused) focused.value += text; },
  apps: () => [{ name: "Notes", target: "/apps/notes" }],
  permissions: () => ({ screenRecording: false, accessibility: true }),
};
require("node:readline").createInterface({ input: process.stdin }).on("line", (line) => {
  const { id, kind, ...parameters } = JSON.parse(line);
  require("node:fs").appendFileSync(process.argv[1], JSON.stringify([kind, parameters]) + "\n");
  if (kind === "scroll") process.exit();
  console.log(JSON.stringify({ id, result: handlers[kind]?.(parameters) ?? {} }));
});`;

let tools: TestedTools;
let log: string;

beforeEach(() => {
  tools = testTools();
  log = join(tools.context.settings.start?.profileRoot ?? "", "driver.log");
  writeFileSync(log, "");
  useTools("darwin");
});
afterEach(() => tools.stop());

function useTools(platform: string): void {
  const program = { program: process.execPath, parameters: ["-e", DRIVER, log], env: process.env };
  const start = async (ended: () => void) => startDriver(program, ended);
  tools.use(createDesktopTools(tools.context, { start, platform }));
}

/** Returns the requests that the driver received, except those that only read the screen. */
function performedRequests(): unknown[] {
  const requests = readFileSync(log, "utf8").trim().split("\n");
  const looks = ["displays", "capture", "readText", "windows", "controls", "permissions", "apps"];
  return requests.map((line) => JSON.parse(line)).filter(([kind]) => !looks.includes(kind));
}

test("clicks use the pixels of the latest picture, whatever it shows", async () => {
  const all = await tools.call("screenshot");
  // Both displays side by side are 4320 pixels wide, scaled down to 1440.
  expect(all).toMatchObject({ path: "/workspace/.orvane/screens/1.jpg", width: 1440, height: 600 });
  expect(all.layout).toMatchObject([
    { display: 1, w: 960 },
    { display: 2, x: 960, w: 480 },
  ]);
  const first = { x: 300, y: 600 };
  await tools.call("click", { x: 100, y: 200 });
  await tools.call("screenshot", { display: 2 });
  await tools.call("double_click", { x: 100, y: 200 });
  await tools.call("zoom", { x: 100, y: 100, w: 100, h: 50 });
  await tools.call("click", { x: 10, y: 20, button: "right" });
  expect(performedRequests()).toEqual([
    ["pointer", { points: [first], button: "left", clicks: 1 }],
    ["pointer", { points: [{ x: 2980, y: 200 }], button: "left", clicks: 2 }],
    ["pointer", { points: [{ x: 2990, y: 120 }], button: "right", clicks: 1 }],
  ]);
  expect(tools.sent).toContainEqual({ type: "pointer", ...first, kind: "click" });
  expect(tools.sent).toContainEqual({ type: "permissions", screenRecording: false, accessibility: true });
});

test("texts and controls are found by their words, and typing is verified", async () => {
  expect(await tools.call("click_text", { text: "save", title: "Notes" })).toMatchObject({ clicked: "Save" });
  expect(performedRequests()).toEqual([["pointer", { points: [{ x: 430, y: 150 }], button: "left", clicks: 1 }]]);
  await expect(tools.call("click_text", { text: "save", occurrence: 2 })).rejects.toThrow("only 1 times");

  const typed = await tools.call("type_into", { title: "Notes", query: "title", text: "Groceries", submit: true });
  expect(typed).toMatchObject({ field: "Title", valueAfterTyping: "Groceries", verified: true });
  const secret = await tools.call("type_into", { title: "Notes", query: "code", text: "1234" });
  expect(JSON.stringify(secret)).not.toContain("1234");
  await tools.call("click_element", { id: 2 });
  await expect(tools.call("click_element", { id: 9 })).rejects.toThrow("list the controls again");
  expect(await tools.call("launch_app", { name: "notes" })).toMatchObject({ launched: "Notes" });
});

test("on Windows, an app gets a path with spaces as one argument", async () => {
  useTools("win32");
  const path = join(dirname(log), "My plans.txt");
  writeFileSync(path, "");
  for (const args of [path, `${path} --wait`]) await tools.call("launch_app", { name: "notes", args });
  expect(performedRequests()).toEqual([
    ["launch", { target: "/apps/notes", args: `"${path}"` }],
    ["launch", { target: "/apps/notes", args: `${path} --wait` }],
  ]);
});

test("nothing operates the app's own windows, where the user allows what bots may do", async () => {
  const { settings } = tools.context;
  if (settings.start) tools.context.settings = { ...settings, start: { ...settings.start, appProcess: 99 } };
  await tools.call("screenshot", { display: 1, allowUserBrowser: true });
  const button = { x: 600, y: 50 }; // At position (1200, 100) on the screen.
  const pointing = {
    ...{ click: button, double_click: button, move: button, scroll: { ...button, dy: 9 } },
    drag: { x: 100, y: 200, toX: button.x, toY: button.y },
    ...{ focus_window: { title: "Choose a folder" }, get_accessibility_tree: { title: "Choose a folder" } },
  };
  for (const [name, args] of Object.entries(pointing)) {
    await expect(tools.call(name, args), name).rejects.toMatchObject({ code: "NOT_ALLOWED" });
  }
  const inBrowser = { title: "Orvane - Google Chrome", allowUserBrowser: true };
  await expect(tools.call("focus_window", inBrowser)).rejects.toMatchObject({ code: "NOT_ALLOWED" });
  // Simulate the user bringing the app's dialog to the front while the bot types.
  writeFileSync(`${log}.front`, "");
  const keys = { press_key: { key: "Enter" }, hotkey: { keys: "alt+a" }, type_text: { text: "\n" } };
  for (const [name, args] of Object.entries(keys)) {
    await expect(tools.call(name, args), name).rejects.toMatchObject({ code: "NOT_ALLOWED" });
  }
  expect(await tools.call("screenshot")).toMatchObject({ focusedWindow: "Choose a folder", visibleControls: [] });
  expect(performedRequests()).toEqual([]);
});

test("the user's browser needs their word, and the screen belongs to one thread at a time", async () => {
  await expect(tools.call("focus_window", { title: "Inbox" })).rejects.toMatchObject({ code: "USE_BROWSER_TOOLS" });
  expect(await tools.call("focus_window", { title: "Inbox", allowUserBrowser: true })).toMatchObject({
    focusedNow: "Inbox",
  });
  await tools.call("press_key", { key: "Enter" });
  await expect(tools.call("screenshot", {}, { thread: "another" })).rejects.toMatchObject({ code: "BUSY" });
  await expect(tools.call("scroll", { x: 1, y: 1, dy: 100 })).rejects.toThrow("The desktop driver has ended");
  // The next call restarts the driver.
  expect(await tools.call("list_windows")).toMatchObject({ windows: [{ title: "Notes" }, {}, { title: "Inbox" }, {}] });
});
