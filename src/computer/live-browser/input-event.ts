import { clamp } from "@shared/values/clamp";

/** User input for the bot's browser. Positions are in pixels of the remote page, not rounded. */
export type BrowserInputEvent = MouseInput | WheelInput | KeyInput | TextInput;

export type MouseButton = "left" | "middle" | "right";

interface MouseInput {
  readonly type: "input_mouse";
  readonly eventType: "mousePressed" | "mouseReleased" | "mouseMoved";
  readonly x: number;
  readonly y: number;
  readonly button: MouseButton | "none";
  readonly clickCount?: number;
  readonly modifiers: number;
}

interface WheelInput {
  readonly type: "input_mouse";
  readonly eventType: "mouseWheel";
  readonly x: number;
  readonly y: number;
  readonly deltaX: number;
  readonly deltaY: number;
  readonly modifiers: number;
}

interface KeyInput {
  readonly type: "input_keyboard";
  readonly eventType: "keyDown" | "keyUp";
  readonly key: string;
  readonly code: string;
  readonly windowsVirtualKeyCode: number;
  readonly modifiers: number;
  /** The text that the key enters, if any. */
  readonly text?: string;
}

interface TextInput {
  readonly type: "input_keyboard";
  readonly eventType: "char";
  readonly text: string;
}

/** The maximum length of one event's text. */
export const TEXT_LIMIT = 4096;
/** Matches as much text as fits into one event, without splitting a surrogate pair. */
const EVENT_TEXT = new RegExp(`[^]{1,${TEXT_LIMIT}}(?![\\uDC00-\\uDFFF])`, "g");
const WHEEL_LIMIT = 10_000;

interface ModifierKeys {
  readonly altKey: boolean;
  readonly ctrlKey: boolean;
  readonly metaKey: boolean;
  readonly shiftKey: boolean;
}

/** The events that enter a text of any length. */
export function textInputEvents(text: string): readonly BrowserInputEvent[] {
  const parts = text.match(EVENT_TEXT) ?? [""];
  return parts.map((part) => ({ type: "input_keyboard", eventType: "char", text: part }));
}

export function inputModifiers({ altKey, ctrlKey, metaKey, shiftKey }: ModifierKeys): number {
  return Number(altKey) + 2 * Number(ctrlKey) + 4 * Number(metaKey) + 8 * Number(shiftKey);
}

export function clampWheel(delta: number): number {
  return clamp(Number.isFinite(delta) ? delta : 0, -WHEEL_LIMIT, WHEEL_LIMIT);
}
