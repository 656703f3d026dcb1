import { setTimeout as sleep } from "node:timers/promises";
import { z } from "zod";
import { bestMatch } from "../browser/best-match";
import { parseArguments } from "../tools/arguments";
import { type Picture, type Tool, type ToolCall, type ToolContext, ToolError, type ToolSet } from "../tools/tool";
import type { Control, DesktopWindow, Driver, Point } from "./driver";
import { findText } from "./find-text";
import { centerOf, ScreenView } from "./screen";

/** How long a thread keeps the screen after its last action. */
const TURN_MS = 30_000;
/** How long an app gets to react before the next look. */
const REACTION_MS = 400;
const MAX_CONTROLS = 150;
const MAX_SHOWN_CONTROLS = 40;

const BROWSERS = /\b(?:chrome|chromium|edge|msedge|firefox|brave|safari|opera|vivaldi)\b/i;
const EDITABLE = /edit|text|field|combo|search|document/i;
const SECRET = /password|secure/i;

const number = z.coerce.number();
const text = z.string().min(1);
const title = z.string().optional();
const place = { x: number, y: number };
/** The arguments that every tool takes. */
const common = {
  /** The user's own browser is off limits unless they asked for it. */
  allowUserBrowser: z.boolean().optional(),
  /** False does without the look after an action: fast mode only reads the controls. */
  look: z.boolean().optional(),
};

/** What one thread knows of the desktop. */
interface Session {
  readonly view: ScreenView;
  mayUseBrowser: boolean;
  /** The controls that the thread has seen last, which are those that the driver knows. */
  controls: readonly Control[];
}

/** `start` resolves to the driver, and is called again once that has ended. */
export interface DesktopOptions {
  readonly start: (ended: () => void) => Promise<Driver>;
  readonly platform?: string;
}

type DesktopContext = Pick<ToolContext, "send" | "settings" | "deliverPicture">;

/** The tools that see the screen and operate apps, mouse and keyboard. */
export function createDesktopTools(context: DesktopContext, options: DesktopOptions): ToolSet {
  const { platform = process.platform } = options;
  const isMac = platform === "darwin";
  const sessions = new Map<string, Session>();
  let driver: Promise<Driver> | undefined;
  let knowsPermissions = false;
  let turn: { readonly thread: string; readonly until: number } | undefined;

  async function openDriver(): Promise<Driver> {
    driver ??= options.start(() => {
      driver = undefined;
      knowsPermissions = false;
      sessions.clear();
    });
    try {
      const opened = await driver;
      if (isMac && !knowsPermissions) {
        knowsPermissions = true;
        context.send({ type: "permissions", ...(await opened.request("permissions", { asks: false })) });
      }
      return opened;
    } catch (error) {
      driver = undefined;
      throw error;
    }
  }

  /** Only one thread uses the screen at a time. */
  function takeTurn(thread: string): void {
    const now = Date.now();
    if (turn && turn.thread !== thread && turn.until > now) {
      const advice = "Wait half a minute and try again, or tell the user.";
      throw new ToolError("BUSY", `This waits for desktop control: another thread uses the screen. ${advice}`);
    }
    turn = { thread, until: now + TURN_MS };
  }

  async function open(call: ToolCall, allowsBrowser = false): Promise<Session & { readonly driver: Driver }> {
    takeTurn(call.thread);
    const opened = await openDriver();
    call.signal.throwIfAborted();
    const session = sessions.get(call.thread) ?? { view: new ScreenView(opened), mayUseBrowser: false, controls: [] };
    sessions.set(call.thread, session);
    session.mayUseBrowser ||= allowsBrowser;
    return Object.assign(session, { driver: opened });
  }

  async function findWindow(session: Session & { driver: Driver }, wanted: string | undefined): Promise<DesktopWindow> {
    const windows = await session.driver.request("windows", {});
    const found = wanted
      ? bestMatch(windows, (window) => `${window.title} ${window.app}`, wanted)
      : (windows.find(({ isFocused }) => isFocused) ?? windows[0]);
    if (!found) throw new ToolError("NOT_FOUND", `No window fits "${wanted ?? ""}"; list_windows shows the open ones.`);
    checkWindow(session, found);
    return found;
  }

  function checkWindow({ mayUseBrowser }: Session, window: DesktopWindow): void {
    if (mayUseBrowser || !BROWSERS.test(window.app)) return;
    const advice = "If the user asked for their own browser, pass allowUserBrowser: true.";
    throw new ToolError("USE_BROWSER_TOOLS", `Websites are used with the browser_* tools. ${advice}`);
  }

  async function focus(session: Session & { driver: Driver }, wanted: string | undefined): Promise<DesktopWindow> {
    const window = await findWindow(session, wanted);
    if (wanted && !window.isFocused) {
      await session.driver.request("focusWindow", { window: window.id });
      await sleep(REACTION_MS);
    }
    context.send({ type: "focus", rect: { x: window.x, y: window.y, w: window.w, h: window.h } });
    return window;
  }

  async function listControls(
    session: Session & { driver: Driver },
    window: DesktopWindow,
  ): Promise<readonly Control[]> {
    session.controls = (await session.driver.request("controls", { window: window.id })).slice(0, MAX_CONTROLS);
    return session.controls;
  }

  function findControl({ controls }: Session, id: number): Control {
    const control = controls.find((one) => one.id === id);
    if (control) return control;
    throw new ToolError("NOT_FOUND", `Control ${id} not found: list the controls again and use the new ids.`);
  }

  function bestControl(controls: readonly Control[], query: string, isEditable: boolean): Control {
    const usable = isEditable ? controls.filter(({ role }) => EDITABLE.test(role)) : controls;
    const found = bestMatch(usable, ({ name, role }) => `${name} ${role}`, query);
    if (found) return found;
    const names = usable.slice(0, 20).map(({ name, role }) => name || role);
    throw new ToolError("NOT_FOUND", `Nothing fits "${query}". There is: ${names.join(", ") || "nothing"}.`);
  }

  async function point(session: Session & { driver: Driver }, at: Point, click: PointerUse): Promise<void> {
    const { kind, ...use } = click;
    context.send({ type: "pointer", ...at, kind });
    await session.driver.request("pointer", { points: [at], ...use });
  }

  /** Describes the screen to an agent. Its pictures are seen by a script on the thread's cloud computer. */
  async function look(session: Session & { driver: Driver }, call: ToolCall, taken: Promise<Picture>) {
    const { view } = session;
    const picture = await taken;
    const windows = await session.driver.request("windows", {});
    const focused = windows.find(({ isFocused }) => isFocused);
    const [path, lines, controls] = await Promise.all([
      context.deliverPicture(picture, call),
      view.readText(),
      focused ? listControls(session, focused).catch(() => []) : [],
    ]);
    return {
      path,
      screenshot: path,
      width: picture.width,
      height: picture.height,
      textOnScreen: lines.map((line) => ({ text: line.text, ...centerOf(line) })),
      focusedWindow: focused?.title ?? null,
      openWindows: windows.map((window) => window.title),
      visibleControls: controls.slice(0, MAX_SHOWN_CONTROLS).map((control) => shownControl(control, view)),
    };
  }

  /** Looks at the screen after an action. The action has happened, also if no picture of it arrives. */
  async function lookAfter(session: Session & { driver: Driver }, call: ToolCall) {
    await sleep(REACTION_MS, undefined, { signal: call.signal });
    return look(session, call, session.view.takeScreen()).catch((error) => ({
      screenshot: null,
      screenshotError: String(error.message),
    }));
  }

  type Run<Args> = (
    args: Args,
    session: Session & { driver: Driver },
    call: ToolCall,
  ) => Promise<Readonly<Record<string, unknown>>>;

  function tool<Shape extends z.ZodRawShape>(
    label: string,
    shape: Shape,
    run: Run<z.infer<z.ZodObject<Shape & typeof common>>>,
    isReadOnly = false,
  ): Tool {
    const schema = z.object({ ...shape, ...common });
    return {
      label: () => label,
      usesDesktop: true,
      isReadOnly,
      async run(given, call) {
        const args = parseArguments(schema, given);
        return run(args, await open(call, given.allowUserBrowser === true), call);
      },
    };
  }

  /** A tool whose result shows the screen as it is afterwards. */
  function action<Shape extends z.ZodRawShape>(
    label: string,
    shape: Shape,
    run: Run<z.infer<z.ZodObject<Shape & typeof common>>>,
  ): Tool {
    return tool(label, shape, async (args, session, call) => {
      const result = await run(args, session, call);
      const isBrief = "look" in args && args.look === false;
      return { ...result, ...(isBrief ? {} : await lookAfter(session, call)) };
    });
  }

  const click = (label: string, usual: PointerUse) =>
    action(
      label,
      { ...place, button: z.enum(["left", "right", "middle"]).optional(), clicks: number.optional() },
      async ({ x, y, button = usual.button, clicks = usual.clicks }, session) => {
        await findWindow(session, undefined);
        const kind = button === "right" ? "right_click" : clicks === 2 ? "double_click" : "click";
        await point(session, session.view.toScreen({ x, y }), { kind, button, clicks });
        return {};
      },
    );

  const tools: Readonly<Record<string, Tool>> = {
    screenshot: tool(
      "Looking at the screen",
      { display: number.optional(), window: z.boolean().optional() },
      async ({ display, window }, session, call) => {
        if (window) return look(session, call, session.view.take(await findWindow(session, undefined)));
        const seen = await look(session, call, session.view.takeScreen(display ?? 0));
        return { ...seen, layout: await session.view.layout() };
      },
      true,
    ),
    zoom: tool(
      "Looking closely",
      { ...place, w: number.positive(), h: number.positive() },
      async ({ x, y, w, h }, session, call) => {
        const start = session.view.toScreen({ x, y });
        const end = session.view.toScreen({ x: x + w, y: y + h });
        const area = { ...start, w: Math.max(1, end.x - start.x), h: Math.max(1, end.y - start.y) };
        return look(session, call, session.view.take(area));
      },
      true,
    ),
    list_windows: tool(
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
    focus_window: action("Switching windows", { title: text }, async ({ title: wanted }, session) => {
      await focus(session, wanted);
      const windows = await session.driver.request("windows", {});
      return { focusedNow: windows.find(({ isFocused }) => isFocused)?.title ?? null };
    }),
    find_text: tool(
      "Looking for a text",
      { text, title },
      async ({ text: wanted, title: within }, session) => {
        await session.view.take(await focus(session, within));
        const found = findText(await session.view.readText(), wanted);
        return { matches: found.map((line) => ({ text: line.text, ...centerOf(line) })) };
      },
      true,
    ),
    click_text: action(
      "Clicking a text",
      { text, title, occurrence: number.int().min(1).default(1), double: z.boolean().default(false) },
      async ({ text: wanted, title: within, occurrence, double }, session) => {
        await session.view.take(await focus(session, within));
        const matches = findText(await session.view.readText(), wanted);
        const match = matches[occurrence - 1];
        if (!match) {
          const count = matches.length > 0 ? `only ${matches.length} times` : "not";
          throw new ToolError("NOT_FOUND", `"${wanted}" is ${count} on the screen.`);
        }
        const kind = double ? "double_click" : "click";
        const use = { kind, button: "left", clicks: double ? 2 : 1 } as const;
        await point(session, session.view.toScreen(centerOf(match)), use);
        return { clicked: match.text };
      },
    ),
    get_accessibility_tree: tool(
      "Reading a window",
      { title },
      async ({ title: wanted }, session) => {
        const window = await focus(session, wanted);
        const controls = await listControls(session, window);
        return { title: window.title, controls: controls.map((control) => shownControl(control, session.view)) };
      },
      true,
    ),
    find_element: tool(
      "Looking for a control",
      { title, query: text },
      async ({ title: wanted, query }, session) => {
        const window = await focus(session, wanted);
        const controls = await listControls(session, window);
        const best = bestControl(controls, query, false);
        const others = controls.filter((control) => control !== best && control.name.includes(best.name) && best.name);
        return { title: window.title, controls: [best, ...others].map((one) => shownControl(one, session.view)) };
      },
      true,
    ),
    click_element: action("Pressing a control", { id: number }, async ({ id }, session) => {
      const control = findControl(session, id);
      context.send({ type: "pointer", ...centerOf(control), kind: "click" });
      await session.driver.request("press", { control: id });
      return { pressed: control.name || control.role };
    }),
    set_value: action("Filling in a field", { id: number, value: z.string() }, async ({ id, value }, session) => {
      const control = findControl(session, id);
      await session.driver.request("setValue", { control: id, text: value });
      return { field: control.name || control.role };
    }),
    type_into: action(
      "Typing",
      { title, query: text, text: z.string(), submit: z.boolean().default(false) },
      async ({ title: wanted, query, text: typed, submit }, session) => {
        const window = await focus(session, wanted);
        const field = bestControl(await listControls(session, window), query, true);
        await session.driver.request("focusControl", { control: field.id });
        await session.driver.request("keys", { keys: [isMac ? "cmd" : "ctrl", "a"] });
        await session.driver.request("typeText", { text: typed });
        const after = (await listControls(session, window)).find(
          ({ name, role, x, y }) =>
            role === field.role && (field.name ? name === field.name : x === field.x && y === field.y),
        );
        if (submit) await session.driver.request("keys", { keys: ["enter"] });
        const isSecret = SECRET.test(field.role) || SECRET.test(field.name);
        const value = isSecret ? null : (after?.value ?? null);
        return { field: field.name || field.role, valueAfterTyping: value, verified: value === typed };
      },
    ),
    click: click("Clicking", { kind: "click", button: "left", clicks: 1 }),
    double_click: click("Double-clicking", { kind: "double_click", button: "left", clicks: 2 }),
    move: action("Moving the pointer", place, async (to, session) => {
      await point(session, session.view.toScreen(to), { kind: "move" });
      return {};
    }),
    drag: action("Dragging", { ...place, toX: number, toY: number }, async ({ x, y, toX, toY }, session) => {
      await findWindow(session, undefined);
      const points = [session.view.toScreen({ x, y }), session.view.toScreen({ x: toX, y: toY })];
      await session.driver.request("pointer", { points, button: "left" });
      context.send({ type: "pointer", ...session.view.toScreen({ x: toX, y: toY }), kind: "drag" });
      return {};
    }),
    scroll: action(
      "Scrolling",
      { ...place, dx: number.default(0), dy: number.default(0) },
      async ({ x, y, dx, dy }, session) => {
        await findWindow(session, undefined);
        await session.driver.request("scroll", { ...session.view.toScreen({ x, y }), dx, dy });
        return {};
      },
    ),
    type_text: action("Typing", { text: z.string() }, async ({ text: typed }, session) => {
      const window = await findWindow(session, undefined);
      if (/Orvane Zoravar/.test(window.title)) {
        throw new ToolError("FAILED", "Orvane's own window is in front. Use type_into, or focus_window first.");
      }
      await session.driver.request("typeText", { text: typed });
      return {};
    }),
    press_key: action("Pressing a key", { key: text }, async ({ key }, session) => {
      await findWindow(session, undefined);
      await session.driver.request("keys", { keys: keysOf(key) });
      return {};
    }),
    hotkey: action("Pressing keys", { keys: z.union([text, z.array(text)]) }, async ({ keys }, session) => {
      await findWindow(session, undefined);
      await session.driver.request("keys", { keys: [keys].flat().flatMap(keysOf) });
      return {};
    }),
    list_apps: tool(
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
    launch_app: action(
      "Opening an app",
      { name: text, args: z.union([z.string(), z.array(z.string())]).default("") },
      async ({ name, args }, session) => {
        if (/^https?:\/\//i.test(name))
          throw new ToolError("USE_BROWSER_TOOLS", "Open web addresses with browser_open.");
        const wanted = nameOfDefault(context.settings.defaults, name) ?? name;
        const isPath = /[\\/]/.test(wanted);
        const apps = isPath ? [{ name: wanted, target: wanted }] : await session.driver.request("apps", {});
        const app = bestMatch(apps, (one) => one.name, wanted);
        if (!app) throw new ToolError("NOT_FOUND", `"${name}" is not installed; list_apps shows what is.`);
        await session.driver.request("launch", { target: app.target, args: [args].flat().join(" ") });
        await sleep(REACTION_MS);
        return { launched: app.name };
      },
    ),
    check_permissions: tool(
      "Checking permissions",
      {},
      async (_args, { driver }) => {
        const granted = await driver.request("permissions", { asks: true });
        if (isMac) context.send({ type: "permissions", ...granted });
        return { ...granted };
      },
      true,
    ),
  };

  const forget = (thread?: string) => {
    if (thread === undefined) sessions.clear();
    else sessions.delete(thread);
    if (thread === undefined || turn?.thread === thread) turn = undefined;
  };
  return {
    tools,
    halt: forget,
    forgetThread: forget,
    async releaseInputs() {
      if (!driver) return true;
      return (await driver).request("release", {}).then(
        () => true,
        () => false,
      );
    },
    close: () => void driver?.then((opened) => opened.close()),
  };
}

interface PointerUse {
  /** What the control overlay shows. */
  readonly kind: string;
  readonly button?: "left" | "right" | "middle" | undefined;
  readonly clicks?: number | undefined;
}

function shownControl({ id, role, name, value, enabled, ...area }: Control, view: ScreenView) {
  const isSecret = SECRET.test(role) || SECRET.test(name);
  return { id, role, name, value: isSecret ? "" : value, enabled, ...centerOf(view.toPicture(area)) };
}

/** Splits "ctrl+l" into its keys. */
function keysOf(chord: string): string[] {
  const keys = chord === "+" ? ["+"] : chord.split("+").map((key) => key.trim());
  return keys.filter(Boolean).map((key) => key.toLowerCase());
}

function nameOfDefault(defaults: ToolContext["settings"]["defaults"], role: string): string | undefined {
  if (role !== "browser" && role !== "editor" && role !== "terminal") return undefined;
  return defaults.options[role].find(({ id }) => id === defaults[role])?.name;
}
