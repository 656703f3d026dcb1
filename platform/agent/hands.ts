import type { RuntimeMessage } from "@shared/runtime/messages";
import type { Computer } from "../computer/computer";
import type { Step } from "./grammar";
import type { Library } from "./library/library";
import type { Voice } from "./voice";

/** What a step has to work with. */
export interface Hands {
  readonly computer: Computer;
  readonly library: Library;
  readonly language: "en" | "de";
  readonly voice: Voice;
  readonly history: readonly RuntimeMessage[];
  /** Uses a tool as the model of an agent would, for everybody to see. */
  use(tool: string, input: Readonly<Record<string, unknown>>): Promise<Outcome>;
  isOwnTool(name: string): boolean;
  think(seconds: number): Promise<void>;
  pause(milliseconds: number): Promise<void>;
}

export type Outcome =
  | { readonly ok: true; readonly output: string; readonly metadata?: Readonly<Record<string, unknown>> }
  | { readonly ok: false; readonly error: string };

/** What came of a step. */
export interface Deed {
  readonly say?: string;
  /** The text is the reply itself, not a sentence about it. */
  readonly isExact?: boolean;
  /** Steps to take next, before all others. */
  readonly next?: readonly (readonly Step[])[];
  /** Ends the message with this, though the turn goes on. */
  readonly endsMessage?: boolean;
}
