import type { CallTurn } from "@shared/voice/call-transcript";

/** The current state of a call. Engines report a new record for each change. */
export interface LiveCallState {
  readonly turns: readonly CallTurn[];
  /** The caption of what the bot is saying at this moment. */
  readonly speaking: string;
  readonly agentTalking: boolean;
  /** Set by the direct engine only. */
  readonly audioPlaying: boolean;
  readonly personTalking: boolean;
  /** The last problem that the connection reported. */
  readonly error: string | null;
  /** Whether the connection is lost for good. The call's words remain until the user ends it. */
  readonly isDropped: boolean;
  /** The sequence number of the next turn that `upsertTurn` adds. */
  readonly nextSequence: number;
  /** The loudness of the bot's voice, from 0 to 1. */
  readonly output: number;
  /** The loudness of the microphone, from 0 to 1. */
  readonly input: number;
  /** Whether the user holds a button to talk. */
  readonly pushToTalk: boolean;
  /** The remaining voice credits, as last reported. */
  readonly credits: number | null;
}

export interface CallLevels {
  readonly input: number;
  readonly output: number;
}

export interface CallEngineOptions {
  /** Receives the engine's hidden media elements; the page's body by default. */
  readonly mount?: HTMLElement | null;
  readonly onState: (state: LiveCallState) => void;
  /** Called many times a second. With it, changes of loudness alone are not reported to `onState`. */
  readonly onLevels?: (levels: CallLevels) => void;
}

/** A call in progress. Implemented by the player engine and the direct engine. */
export interface CallEngine {
  /** Resolves when the call is connected; rejects with the reason why it could not start. */
  readonly started: Promise<void>;
  setMuted(muted: boolean): Promise<void>;
  /** For push to talk: true on press, false on release. */
  setTalking(down: boolean): Promise<void>;
  updateInstructions(text: string): Promise<void>;
  /** Stops what the bot is saying. */
  interrupt(): void;
  /** Hangs up, releases everything the call uses and returns what was said. */
  end(): Promise<readonly CallTurn[]>;
}

export const INITIAL_CALL_STATE: LiveCallState = {
  turns: [],
  speaking: "",
  agentTalking: false,
  audioPlaying: false,
  personTalking: false,
  error: null,
  isDropped: false,
  nextSequence: 0,
  output: 0,
  input: 0,
  pushToTalk: false,
  credits: null,
};

/** The state of a call whose connection is lost for good. */
export function droppedCall(state: LiveCallState): LiveCallState {
  const error = state.error ?? "The call dropped. End it to save what was said.";
  return { ...state, isDropped: true, error, speaking: "", agentTalking: false, personTalking: false };
}

/** Sets a turn's text, or adds the turn. With `text` null, an existing turn stays as it is. */
export function upsertTurn(
  state: LiveCallState,
  id: string,
  role: CallTurn["role"],
  text: string | null,
): LiveCallState {
  const { turns, nextSequence } = state;
  if (!turns.some((turn) => turn.id === id)) {
    const added = { id, role, text: text ?? "", sequence: nextSequence };
    return { ...state, turns: [...turns, added], nextSequence: nextSequence + 1 };
  }
  if (text === null) return state;
  return { ...state, turns: turns.map((turn) => (turn.id === id ? { ...turn, text } : turn)) };
}

/** The turns that have text or images, in order. */
export function finalTurns({ turns }: LiveCallState): readonly CallTurn[] {
  return turns
    .filter(({ text, tool }) => text.trim() !== "" || (tool?.images.length ?? 0) > 0)
    .sort((one, other) => one.sequence - other.sequence);
}
