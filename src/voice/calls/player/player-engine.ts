import { ignored } from "@shared/errors/ignored";
import type { CallTurn } from "@shared/voice/call-transcript";
import {
  type CallEngine,
  type CallEngineOptions,
  droppedCall,
  finalTurns,
  INITIAL_CALL_STATE,
  type LiveCallState,
} from "../call-engine";
import { applyPlayerToolEvent, applyPlayerTranscript, type PlayerMessage, playerMessage } from "./player-messages";

const READY_TIMEOUT_MS = 8000;
const COMMAND_TIMEOUT_MS = 8000;
const END_TIMEOUT_MS = 3000;
/** Time to wait after the player has ended, because the last words are transcribed a moment later. */
const END_SETTLE_MS = 1200;

const NOT_LOADED = "Sonvik player is not loaded.";
const CLOSED = "Sonvik player was closed.";

/** Thrown if the player does not report in time that it is ready. */
export class SonvikPlayerUnavailableError extends Error {
  override readonly name = "SonvikPlayerUnavailableError";

  constructor() {
    super("Sonvik's player didn't load here. The Sonvik server has to allow this app in EMBED_ALLOWED_ORIGINS.");
  }
}

export interface PlayerCallOptions extends CallEngineOptions {
  readonly url: string;
  readonly instructions: string;
}

/** A promise that is settled from outside. */
interface Signal {
  readonly promise: Promise<void>;
  readonly resolve: () => void;
  readonly reject: (error: Error) => void;
}

/**
 * Runs a call through the live-voice service's own web page, in a hidden frame. That page opens the microphone and
 * plays the voice; this module only exchanges `sonvik:` messages with it.
 */
export function startPlayerCall({ url, instructions, mount, onState, onLevels }: PlayerCallOptions): CallEngine {
  const { origin } = new URL(url);
  const frame = createFrame(url);
  const ready = createSignal();
  const ended = createSignal();
  const pending = new Map<string, Signal>();
  let state = INITIAL_CALL_STATE;
  let commandCount = 0;
  let isStarted = false;
  let isClosed = false;
  let ending: Promise<readonly CallTurn[]> | undefined;

  ready.promise.catch(ignored("each command that waits for it reports the failure"));
  frame.addEventListener("load", () => postToPlayer("hello"));
  addEventListener("message", handleMessage);
  (mount ?? document.body).append(frame);
  const readyTimer = setTimeout(() => closePlayer(new SonvikPlayerUnavailableError()), READY_TIMEOUT_MS);

  function postToPlayer(type: string, fields: object = {}): boolean {
    if (isClosed || !frame.contentWindow) return false;
    frame.contentWindow.postMessage({ ...fields, type: `sonvik:${type}` }, origin);
    return true;
  }

  async function sendCommand(type: string, fields: object = {}): Promise<void> {
    if (isClosed) throw new Error(NOT_LOADED);
    await ready.promise.catch(() => {
      throw new Error(CLOSED);
    });
    const id = `c${++commandCount}`;
    const result = createSignal();
    pending.set(id, result);
    const timer = setTimeout(
      () => result.reject(new Error(`Sonvik did not answer sonvik:${type}.`)),
      COMMAND_TIMEOUT_MS,
    );
    if (!postToPlayer(type, { ...fields, id })) result.reject(new Error(NOT_LOADED));
    try {
      await result.promise;
    } finally {
      clearTimeout(timer);
      pending.delete(id);
    }
  }

  const sendInstructions = (text: string) =>
    sendCommand("configure", { settings: { instructions: text } }).catch(
      ignored("the call continues without the new instructions"),
    );

  async function startSession(): Promise<void> {
    await ready.promise;
    await sendInstructions(instructions);
    await sendCommand("start");
    isStarted = true;
  }

  function handleMessage({ origin: sender, source, data }: MessageEvent): void {
    if (sender !== origin || source !== frame.contentWindow) return;
    const message = playerMessage.safeParse(data).data;
    if (!message) return;
    switch (message.type) {
      case "sonvik:ready":
        clearTimeout(readyTimer);
        ready.resolve();
        return;
      case "sonvik:ended":
        ended.resolve();
        if (ending) return;
        break;
      case "sonvik:result": {
        const { id, ok, error } = message;
        if (ok) pending.get(id)?.resolve();
        else pending.get(id)?.reject(new Error(error || "Sonvik could not do that."));
        return;
      }
      case "sonvik:levels":
        onLevels?.({ input: message.input, output: message.output });
        break;
    }
    const next = reducePlayerMessage(state, message, onLevels !== undefined);
    if (next === state) return;
    state = next;
    onState(state);
  }

  function closePlayer(reason = new Error(CLOSED)): void {
    if (isClosed) return;
    postToPlayer("stop");
    isClosed = true;
    clearTimeout(readyTimer);
    removeEventListener("message", handleMessage);
    ready.reject(reason);
    for (const { reject } of pending.values()) reject(new Error(CLOSED));
    frame.remove();
  }

  async function hangUp(): Promise<readonly CallTurn[]> {
    // A call that never started has nothing to wait for.
    if (!isClosed && isStarted) {
      sendCommand("stop").catch(ignored("closing the frame stops the player too"));
      await Promise.race([ended.promise, delay(END_TIMEOUT_MS)]);
      await delay(END_SETTLE_MS);
    }
    closePlayer();
    return finalTurns(state);
  }

  return {
    started: startSession().catch((error) => {
      closePlayer();
      throw error;
    }),
    setMuted: (muted) => sendCommand("mute", { muted }),
    setTalking: (down) => sendCommand("ptt", { down }),
    updateInstructions: sendInstructions,
    interrupt: () => void sendCommand("interrupt").catch(ignored("the user hears that the bot continues")),
    end: () => (ending ??= hangUp()),
  };
}

function createSignal(): Signal {
  let settle: Omit<Signal, "promise"> | undefined;
  const promise = new Promise<void>((resolve, reject) => {
    settle = { resolve, reject };
  });
  return { promise, resolve: () => settle?.resolve(), reject: (error) => settle?.reject(error) };
}

function createFrame(url: string): HTMLIFrameElement {
  const frame = document.createElement("iframe");
  frame.src = url;
  frame.title = "Sonvik voice";
  frame.allow = "microphone; autoplay";
  frame.tabIndex = -1;
  frame.ariaHidden = "true";
  // Browsers suspend frames that are not displayed at all.
  frame.style.cssText =
    "position:fixed;right:0;bottom:0;width:1px;height:1px;border:0;opacity:0.01;pointer-events:none;z-index:-1";
  return frame;
}

function reducePlayerMessage(state: LiveCallState, message: PlayerMessage, hasLevels: boolean): LiveCallState {
  switch (message.type) {
    case "sonvik:levels": {
      const { input, output, speaking: agentTalking, userSpeaking: personTalking } = message;
      if (!hasLevels) return { ...state, input, output, agentTalking, personTalking };
      const isSame = agentTalking === state.agentTalking && personTalking === state.personTalking;
      return isSame ? state : { ...state, agentTalking, personTalking };
    }
    case "sonvik:transcript":
      return applyPlayerTranscript(state, message.turns);
    case "sonvik:tool":
      return applyPlayerToolEvent(state, message);
    case "sonvik:settings":
      return { ...state, pushToTalk: message.settings.input_mode === "ptt" };
    case "sonvik:credits":
      return { ...state, credits: message.remaining ?? state.credits };
    case "sonvik:ended":
      return droppedCall(state);
    case "sonvik:error":
      return { ...state, error: message.message ?? message.error ?? "Sonvik reported a problem." };
    default:
      return state;
  }
}

function delay(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}
