import type { Step } from "@shared/grammar/step";
import type { RoomLine } from "@shared/rooms/room-note";
import type { RuntimeMessage } from "@shared/runtime/messages";
import type { Computer } from "../computer/computer";
import type { Library } from "./library/library";
import type { Phrases } from "./phrases/phrases";
import type { AgentSettings } from "./settings";

/** The services that a step can use while it runs. */
export interface StepContext {
  readonly computer: Computer;
  readonly settings: AgentSettings;
  readonly library: Library;
  readonly language: "en" | "de";
  readonly phrases: Phrases;
  /** The model that the prompt requested, and the reasoning effort configured for it. */
  readonly model: { readonly id: string; readonly effort?: string };
  readonly history: readonly RuntimeMessage[];
  /** The room's messages that the bot had not seen before the current one. Empty outside a room. */
  readonly missed: readonly RoomLine[];
  /** Calls a tool as a language model would: the call appears in the conversation. */
  callTool(tool: string, input: Readonly<Record<string, unknown>>): Promise<Outcome>;
  isOwnTool(name: string): boolean;
  think(seconds: number): Promise<void>;
  pause(milliseconds: number): Promise<void>;
}

export type Outcome =
  | { readonly ok: true; readonly output: string; readonly metadata?: Readonly<Record<string, unknown>> }
  | { readonly ok: false; readonly error: string };

export interface StepResult {
  readonly say?: string;
  /** True if `say` is the requested text itself and must be sent verbatim. */
  readonly isExact?: boolean;
  /** Follow-up tasks, run before all others. */
  readonly next?: readonly (readonly Step[])[];
  /** Completes the current message; the turn continues in a new one. */
  readonly endsMessage?: boolean;
}
