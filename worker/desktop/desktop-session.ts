import { setTimeout as sleep } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import { bestMatch } from "../browser/best-match";
import { type Picture, type ToolCall, type ToolContext, ToolError } from "../tools/tool";
import type { Control, DesktopWindow, Driver, Point } from "./driver";
import { centerOf, ScreenView } from "./screen";

/** How long to wait for an app's reaction before taking the next screenshot. */
export const REACTION_MS = 400;
const MAX_CONTROLS = 150;
const MAX_SHOWN_CONTROLS = 40;

const BROWSERS = /\b(?:chrome|chromium|edge|msedge|firefox|brave|safari|opera|vivaldi)\b/i;
const EDITABLE = /edit|text|field|combo|search|document/i;
const SECRET = /password|secure/i;

export type DesktopContext = Pick<ToolContext, "send" | "settings" | "deliverPicture">;

export interface PointerUse {
  /** The kind of action that the control overlay displays. */
  readonly kind: string;
  readonly button?: "left" | "right" | "middle" | undefined;
  readonly clicks?: number | undefined;
}

/** A thread's access to the desktop, and the windows and controls that it has seen. */
export class DesktopSession {
  readonly driver: Driver;
  readonly view: ScreenView;
  readonly context: DesktopContext;
  readonly isMac: boolean;
  mayUseBrowser = false;
  /** The controls of the latest list, whose ids are still valid in the driver. */
  #controls: readonly Control[] = [];

  constructor(driver: Driver, context: DesktopContext, isMac: boolean) {
    this.driver = driver;
    this.view = new ScreenView(driver);
    this.context = context;
    this.isMac = isMac;
  }

  /** Returns the window that matches the text best; without a text, the frontmost one. */
  async findWindow(wanted?: string): Promise<DesktopWindow> {
    const windows = await this.driver.request("windows", {});
    const found = wanted
      ? bestMatch(windows, (window) => `${window.title} ${window.app}`, wanted)
      : (windows.find(({ isFocused }) => isFocused) ?? windows[0]);
    if (!found) throw new ToolError("NOT_FOUND", `No window fits "${wanted ?? ""}"; list_windows shows the open ones.`);
    this.#checkMayUse(found);
    return found;
  }

  /** Throws a `ToolError` if bots must not use the window at this position of the screen. */
  async checkPlace({ x, y }: Point): Promise<void> {
    const windows = await this.driver.request("windows", {});
    const top = windows.find((one) => x >= one.x && x < one.x + one.w && y >= one.y && y < one.y + one.h);
    if (top) this.#checkMayUse(top);
  }

  /**
   * Types text in small pieces. Before each piece, checks that bots may use the frontmost window, because a dialog of
   * the app can open meanwhile and ignores keys only for half a second.
   */
  async typeText(text: string): Promise<void> {
    for (const piece of text.match(/.{1,40}/gsu) ?? []) {
      await this.findWindow();
      await this.driver.request("typeText", { text: piece });
    }
  }

  /**
   * Whether a window belongs to this app, or to a browser that shows it. Bots must not use it, because the user decides
   * there what bots may do.
   */
  #isOwn({ process, title }: DesktopWindow): boolean {
    return process === this.context.settings.start?.appProcess || /Orvane Zoravar|(?:^|· )Orvane [-–—] /.test(title);
  }

  #checkMayUse(window: DesktopWindow): void {
    if (this.#isOwn(window)) {
      throw new ToolError(
        "NOT_ALLOWED",
        "Orvane's own windows are for the user only. Bring another window to the front with focus_window, or ask the user.",
      );
    }
    if (!this.mayUseBrowser && BROWSERS.test(window.app)) {
      const advice = "If the user asked for their own browser, pass allowUserBrowser: true.";
      throw new ToolError("USE_BROWSER_TOOLS", `Websites are used with the browser_* tools. ${advice}`);
    }
  }

  /** Finds a window like `findWindow` and brings it to the front. */
  async focusWindow(wanted: string | undefined): Promise<DesktopWindow> {
    const window = await this.findWindow(wanted);
    if (wanted && !window.isFocused) {
      await this.driver.request("focusWindow", { window: window.id });
      await sleep(REACTION_MS);
    }
    this.context.send({ type: "focus", rect: { x: window.x, y: window.y, w: window.w, h: window.h } });
    return window;
  }

  async listControls(window: DesktopWindow): Promise<readonly Control[]> {
    this.#controls = (await this.driver.request("controls", { window: window.id })).slice(0, MAX_CONTROLS);
    return this.#controls;
  }

  /** Returns a control of the latest list. */
  findControl(id: number): Control {
    const control = this.#controls.find((one) => one.id === id);
    if (control) return control;
    throw new ToolError("NOT_FOUND", `Control ${id} not found: list the controls again and use the new ids.`);
  }

  async usePointer(at: Point, { kind, ...use }: PointerUse): Promise<void> {
    await this.checkPlace(at);
    this.context.send({ type: "pointer", ...at, kind });
    await this.driver.request("pointer", { points: [at], ...use });
  }

  /**
   * Delivers a screenshot to the agent and describes the screen. A script on the thread's cloud computer interprets the
   * image.
   */
  async describeScreen(call: ToolCall, taken: Promise<Picture>) {
    const picture = await taken;
    const windows = await this.driver.request("windows", {});
    const focused = windows.find(({ isFocused }) => isFocused);
    const [path, lines, controls] = await Promise.all([
      this.context.deliverPicture(picture, call),
      this.view.readText(),
      focused && !this.#isOwn(focused)
        ? this.listControls(focused).catch(ignored("the window has closed since", []))
        : [],
    ]);
    return {
      path,
      screenshot: path,
      width: picture.width,
      height: picture.height,
      textOnScreen: lines.map((line) => ({ text: line.text, ...centerOf(line) })),
      focusedWindow: focused?.title ?? null,
      openWindows: windows.map((window) => window.title),
      visibleControls: controls.slice(0, MAX_SHOWN_CONTROLS).map((control) => this.describeControl(control)),
    };
  }

  /** Takes a screenshot after an action. If that fails, the action is still reported as successful. */
  async captureAfterAction(call: ToolCall) {
    await sleep(REACTION_MS, undefined, { signal: call.signal });
    return this.describeScreen(call, this.view.takeScreen()).catch((error) => ({
      screenshot: null,
      screenshotError: String(error.message),
    }));
  }

  describeControl(control: Control) {
    const { id, role, name, value, enabled, ...area } = control;
    return {
      id,
      role,
      name,
      value: mayHoldSecret(control) ? "" : value,
      enabled,
      ...centerOf(this.view.toPicture(area)),
    };
  }
}

/** Whether the control may contain a secret, which the agent must not see. */
export function mayHoldSecret({ role, name }: Control): boolean {
  return SECRET.test(role) || SECRET.test(name);
}

/**
 * Returns the control that matches the text best. Throws a `ToolError` with the names of the others if none matches.
 */
export function bestControl(controls: readonly Control[], query: string, isEditable: boolean): Control {
  const usable = isEditable ? controls.filter(({ role }) => EDITABLE.test(role)) : controls;
  const found = bestMatch(usable, ({ name, role }) => `${name} ${role}`, query);
  if (found) return found;
  const names = usable.slice(0, 20).map(({ name, role }) => name || role);
  throw new ToolError("NOT_FOUND", `Nothing fits "${query}". There is: ${names.join(", ") || "nothing"}.`);
}
