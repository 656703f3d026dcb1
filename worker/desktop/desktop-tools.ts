import { existsSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";
import { z } from "zod";
import { bestMatch } from "../browser/best-match";
import { parseArguments } from "../tools/arguments";
import { type Tool, type ToolArguments, type ToolCall, type ToolContext, ToolError, type ToolSet } from "../tools/tool";
import {
  bestControl,
  type DesktopContext,
  type DesktopSession,
  mayHoldSecret,
  type PointerUse,
  REACTION_MS,
} from "./desktop-session";
import { type DesktopOptions, DesktopSessions } from "./desktop-sessions";
import { findText } from "./find-text";
import { centerOf } from "./screen";

const number = z.coerce.number();
const text = z.string().min(1);
const title = z.string().optional();
const place = { x: number, y: number };
/** The arguments that every tool takes. */
const common = {
  /** Whether the user has asked for the use of their own browser, which is forbidden otherwise. */
  allowUserBrowser: z.boolean().optional(),
  /** Set to false to skip the screenshot after the action. Fast mode does that, because it only needs the controls. */
  look: z.boolean().optional(),
};

interface DesktopTool {
  readonly label: string;
  readonly isReadOnly: boolean;
  /** Runs the tool. `open` gives the call access to the screen. */
  readonly run: (given: ToolArguments, call: ToolCall, open: () => Promise<DesktopSession>) => Promise<Result>;
}

type Result = Readonly<Record<string, unknown>>;
type Run<Args> = (args: Args, session: DesktopSession, call: ToolCall) => Promise<Result>;

const TOOLS: Readonly<Record<string, DesktopTool>> = {
  screenshot: defineTool(
    "Looking at the screen",
    { display: number.optional(), window: z.boolean().optional() },
    async ({ display, window }, session, call) => {
      if (window) return session.describeScreen(call, session.view.takePicture(await session.findWindow()));
      const seen = await session.describeScreen(call, session.view.takeScreen(display ?? 0));
      return { ...seen, layout: await session.view.layout() };
    },
    true,
  ),
  zoom: defineTool(
    "Looking closely",
    { ...place, w: number.positive(), h: number.positive() },
    async ({ x, y, w, h }, session, call) => {
      const start = session.view.toScreen({ x, y });
      const end = session.view.toScreen({ x: x + w, y: y + h });
      const area = { ...start, w: Math.max(1, end.x - start.x), h: Math.max(1, end.y - start.y) };
      return session.describeScreen(call, session.view.takePicture(area));
    },
    true,
  ),
  list_windows: defineTool(
    "Listing windows",
    {},
    async (_args, { driver }) => {
      const windows = await driver.request("windows", {});
      return {
        windows: windows.map((window) => ({ title: window.title, app: window.app, focused: window.isFocused })),
      };
    },
    true,
  ),
  focus_window: actionTool("Switching windows", { title: text }, async ({ title: wanted }, session) => {
    await session.focusWindow(wanted);
    const windows = await session.driver.request("windows", {});
    return { focusedNow: windows.find(({ isFocused }) => isFocused)?.title ?? null };
  }),
  find_text: defineTool(
    "Looking for a text",
    { text, title },
    async ({ text: wanted, title: within }, session) => {
      await session.view.takePicture(await session.focusWindow(within));
      const found = findText(await session.view.readText(), wanted);
      return { matches: found.map((line) => ({ text: line.text, ...centerOf(line) })) };
    },
    true,
  ),
  click_text: actionTool(
    "Clicking a text",
    { text, title, occurrence: number.int().min(1).default(1), double: z.boolean().default(false) },
    async ({ text: wanted, title: within, occurrence, double }, session) => {
      await session.view.takePicture(await session.focusWindow(within));
      const matches = findText(await session.view.readText(), wanted);
      const match = matches[occurrence - 1];
      if (!match) {
        const count = matches.length > 0 ? `only ${matches.length} times` : "not";
        throw new ToolError("NOT_FOUND", `"${wanted}" is ${count} on the screen.`);
      }
      const kind = double ? "double_click" : "click";
      const use = { kind, button: "left", clicks: double ? 2 : 1 } as const;
      await session.usePointer(session.view.toScreen(centerOf(match)), use);
      return { clicked: match.text };
    },
  ),
  get_accessibility_tree: defineTool(
    "Reading a window",
    { title },
    async ({ title: wanted }, session) => {
      const window = await session.focusWindow(wanted);
      const controls = await session.listControls(window);
      return { title: window.title, controls: controls.map((control) => session.describeControl(control)) };
    },
    true,
  ),
  find_element: defineTool(
    "Looking for a control",
    { title, query: text },
    async ({ title: wanted, query }, session) => {
      const window = await session.focusWindow(wanted);
      const controls = await session.listControls(window);
      const best = bestControl(controls, query, false);
      const others = controls.filter((control) => control !== best && control.name.includes(best.name) && best.name);
      return { title: window.title, controls: [best, ...others].map((one) => session.describeControl(one)) };
    },
    true,
  ),
  click_element: actionTool("Pressing a control", { id: number }, async ({ id }, session) => {
    const control = session.findControl(id);
    await session.checkPlace(centerOf(control));
    session.context.send({ type: "pointer", ...centerOf(control), kind: "click" });
    await session.driver.request("press", { control: id });
    return { pressed: control.name || control.role };
  }),
  set_value: actionTool("Filling in a field", { id: number, value: z.string() }, async ({ id, value }, session) => {
    const control = session.findControl(id);
    await session.driver.request("setValue", { control: id, text: value });
    return { field: control.name || control.role };
  }),
  type_into: actionTool(
    "Typing",
    { title, query: text, text: z.string(), submit: z.boolean().default(false) },
    async ({ title: wanted, query, text: typed, submit }, session) => {
      const window = await session.focusWindow(wanted);
      const field = bestControl(await session.listControls(window), query, true);
      await session.driver.request("focusControl", { control: field.id });
      await session.driver.request("keys", { keys: [session.isMac ? "cmd" : "ctrl", "a"] });
      await session.typeText(typed);
      const after = (await session.listControls(window)).find(
        ({ name, role, x, y }) =>
          role === field.role && (field.name ? name === field.name : x === field.x && y === field.y),
      );
      if (submit) await session.findWindow();
      if (submit) await session.driver.request("keys", { keys: ["enter"] });
      const value = mayHoldSecret(field) ? null : (after?.value ?? null);
      return { field: field.name || field.role, valueAfterTyping: value, verified: value === typed };
    },
  ),
  click: click("Clicking", { kind: "click", button: "left", clicks: 1 }),
  double_click: click("Double-clicking", { kind: "double_click", button: "left", clicks: 2 }),
  move: actionTool("Moving the pointer", place, async (to, session) => {
    await session.usePointer(session.view.toScreen(to), { kind: "move" });
    return {};
  }),
  drag: actionTool("Dragging", { ...place, toX: number, toY: number }, async ({ x, y, toX, toY }, session) => {
    const points = [session.view.toScreen({ x, y }), session.view.toScreen({ x: toX, y: toY })];
    for (const point of points) await session.checkPlace(point);
    await session.driver.request("pointer", { points, button: "left" });
    session.context.send({ type: "pointer", ...session.view.toScreen({ x: toX, y: toY }), kind: "drag" });
    return {};
  }),
  scroll: actionTool(
    "Scrolling",
    { ...place, dx: number.default(0), dy: number.default(0) },
    async ({ x, y, dx, dy }, session) => {
      const at = session.view.toScreen({ x, y });
      await session.checkPlace(at);
      await session.driver.request("scroll", { ...at, dx, dy });
      return {};
    },
  ),
  type_text: actionTool("Typing", { text: z.string() }, async ({ text: typed }, session) => {
    await session.typeText(typed);
    return {};
  }),
  press_key: actionTool("Pressing a key", { key: text }, async ({ key }, session) => {
    await session.findWindow();
    await session.driver.request("keys", { keys: splitChord(key) });
    return {};
  }),
  hotkey: actionTool("Pressing keys", { keys: z.union([text, z.array(text)]) }, async ({ keys }, session) => {
    await session.findWindow();
    await session.driver.request("keys", { keys: [keys].flat().flatMap(splitChord) });
    return {};
  }),
  list_apps: defineTool(
    "Listing apps",
    { installed: z.boolean().default(false), query: z.string().optional() },
    async ({ installed, query = "" }, { driver }) => {
      const names = installed
        ? (await driver.request("apps", {})).map(({ name }) => name)
        : (await driver.request("windows", {})).map(({ app }) => app);
      const fitting = names.filter((name) => name.toLowerCase().includes(query.toLowerCase()));
      return { apps: [...new Set(fitting)].sort((a, b) => a.localeCompare(b)) };
    },
    true,
  ),
  launch_app: actionTool(
    "Opening an app",
    { name: text, args: z.union([z.string(), z.array(z.string())]).default("") },
    async ({ name, args }, session) => {
      if (/^https?:\/\//i.test(name)) throw new ToolError("USE_BROWSER_TOOLS", "Open web addresses with browser_open.");
      const wanted = nameOfDefault(session.context.settings.defaults, name) ?? name;
      const isPath = /[\\/]/.test(wanted);
      const apps = isPath ? [{ name: wanted, target: wanted }] : await session.driver.request("apps", {});
      const app = bestMatch(apps, (one) => one.name, wanted);
      if (!app) throw new ToolError("NOT_FOUND", `"${name}" is not installed; list_apps shows what is.`);
      const line = [args].flat().join(" ");
      // Windows would split an unquoted path at its spaces. macOS expects the path without quotes.
      const isOnePath = !session.isMac && line.includes(" ") && existsSync(line);
      await session.driver.request("launch", {
        target: app.target,
        args: isOnePath ? `"${line.replace(/\\$/, "")}"` : line,
      });
      await sleep(REACTION_MS);
      return { launched: app.name };
    },
  ),
  check_permissions: defineTool(
    "Checking permissions",
    {},
    async (_args, { driver, isMac, context }) => {
      const granted = await driver.request("permissions", { asks: true });
      if (isMac) context.send({ type: "permissions", ...granted });
      return { ...granted };
    },
    true,
  ),
};

/** Creates the tools for the screen, apps, the mouse and the keyboard. */
export function createDesktopTools(context: DesktopContext, options: DesktopOptions): ToolSet {
  const sessions = new DesktopSessions(context, options);
  const tools = Object.entries(TOOLS).map(([name, { label, isReadOnly, run }]): [string, Tool] => [
    name,
    {
      label: () => label,
      usesDesktop: true,
      isReadOnly,
      run: (given, call) => run(given, call, () => sessions.open(call, given.allowUserBrowser === true)),
    },
  ]);
  const forget = (thread?: string) => sessions.forget(thread);
  return {
    tools: Object.fromEntries(tools),
    halt: forget,
    forgetThread: forget,
    releaseInputs: () => sessions.releaseInputs(),
    close: () => sessions.close(),
  };
}

function defineTool<Shape extends z.ZodRawShape>(
  label: string,
  shape: Shape,
  run: Run<z.infer<z.ZodObject<Shape & typeof common>>>,
  isReadOnly = false,
): DesktopTool {
  const schema = z.object({ ...shape, ...common });
  return {
    label,
    isReadOnly,
    async run(given, call, open) {
      const args = parseArguments(schema, given);
      return run(args, await open(), call);
    },
  };
}

/** Creates a tool that returns a screenshot taken after the action. */
function actionTool<Shape extends z.ZodRawShape>(
  label: string,
  shape: Shape,
  run: Run<z.infer<z.ZodObject<Shape & typeof common>>>,
): DesktopTool {
  return defineTool(label, shape, async (args, session, call) => {
    const result = await run(args, session, call);
    const isBrief = "look" in args && args.look === false;
    return { ...result, ...(isBrief ? {} : await session.captureAfterAction(call)) };
  });
}

function click(label: string, usual: PointerUse): DesktopTool {
  return actionTool(
    label,
    { ...place, button: z.enum(["left", "right", "middle"]).optional(), clicks: number.optional() },
    async ({ x, y, button = usual.button, clicks = usual.clicks }, session) => {
      const kind = button === "right" ? "right_click" : clicks === 2 ? "double_click" : "click";
      await session.usePointer(session.view.toScreen({ x, y }), { kind, button, clicks });
      return {};
    },
  );
}

/** Splits a chord such as "ctrl+l" into its keys. */
function splitChord(chord: string): string[] {
  const keys = chord === "+" ? ["+"] : chord.split("+").map((key) => key.trim());
  return keys.filter(Boolean).map((key) => key.toLowerCase());
}

function nameOfDefault(defaults: ToolContext["settings"]["defaults"], role: string): string | undefined {
  if (role !== "browser" && role !== "editor" && role !== "terminal") return undefined;
  return defaults.options[role].find(({ id }) => id === defaults[role])?.name;
}
