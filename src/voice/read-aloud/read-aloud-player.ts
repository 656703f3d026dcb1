import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { useSyncExternalStore } from "react";
import { stripConfettiMarker } from "@/lib/conversation/confetti";
import { responseErrorText } from "@/lib/local-api/local-api";
import { Observable } from "@/lib/observable/observable";
import { findSystemVoice, usesSystemVoices } from "./system-voices";

const UNPLAYABLE = "The generated voice clip couldn't be played.";
const NOT_SET_UP = "Set up a voice provider in an agent profile on this computer, then pick a voice for the agent.";

export interface ReadAloudSnapshot {
  readonly status: "idle" | "preparing" | "speaking";
  readonly botId?: string | undefined;
  readonly messageId?: string | undefined;
  /** The text that is being spoken. */
  readonly caption?: string;
  /** The error that ended the last text early. */
  readonly error?: string;
}

export interface SpeakOptions {
  readonly botId?: string;
  readonly messageId?: string;
  readonly voiceId?: string | undefined;
}

interface Preparation {
  readonly ready?: boolean;
  readonly utterances?: readonly string[];
}

const IDLE: ReadAloudSnapshot = { status: "idle" };

/** Speaks one text at a time. A new text, or `stop`, ends the current one at once. */
export class ReadAloudPlayer {
  readonly #shown = new Observable({ snapshot: IDLE });
  /** Aborted when the current text is replaced, which ends every request and clip started for it. */
  #request: AbortController | undefined;

  readonly state = (): ReadAloudSnapshot => this.#shown.get().snapshot;
  readonly subscribe = this.#shown.subscribe;

  isSpeaking(messageId?: string): boolean {
    const { status, messageId: spokenId } = this.state();
    return status !== "idle" && (messageId === undefined || messageId === spokenId);
  }

  stop(): void {
    this.#request?.abort();
    this.#request = undefined;
    if (this.state() !== IDLE) this.#showSnapshot(IDLE);
  }

  /** Resolves when the text was spoken, failed or was replaced. Never rejects: `state` has the error. */
  async speak(markdown: string, { botId, messageId, voiceId }: SpeakOptions = {}): Promise<void> {
    this.stop();
    const text = stripConfettiMarker(markdown);
    const request = new AbortController();
    this.#request = request;
    const { signal } = request;
    const showIfCurrent = (change: ReadAloudSnapshot) => {
      if (!signal.aborted) this.#showSnapshot({ botId, messageId, ...change });
    };
    const showCaption = (caption: string) => showIfCurrent({ status: "speaking", caption });
    showIfCurrent({ status: "preparing" });
    try {
      if (usesSystemVoices()) await speakWithLocalSystem(text.trim(), botId, signal, showCaption);
      else await speakClips(text, voiceId, signal, showCaption);
      if (!signal.aborted) this.stop();
    } catch (error) {
      if (signal.aborted) return;
      this.stop();
      this.#showSnapshot({ status: "idle", error: reasonOf(error) });
    }
  }

  #showSnapshot(snapshot: ReadAloudSnapshot): void {
    this.#shown.change({ snapshot });
  }
}

export const readAloudPlayer = new ReadAloudPlayer();

export function useReadAloudState(): ReadAloudSnapshot {
  return useSyncExternalStore(readAloudPlayer.subscribe, readAloudPlayer.state);
}

/** Plays one clip after another, and fetches the next one meanwhile. */
async function speakClips(
  text: string,
  voiceId: string | undefined,
  signal: AbortSignal,
  onCaption: (caption: string) => void,
): Promise<void> {
  const prepared = await postTts("prepare", { text, voiceId }, signal);
  const { ready, utterances = [] }: Preparation = await prepared
    .json()
    .catch(ignored("the service then counts as not set up", {}));
  if (!ready) throw new Error(NOT_SET_UP);
  const renderClip = (utterance: string | undefined) => {
    if (utterance === undefined) return undefined;
    const clip = postTts("speak", { text: utterance, voiceId }, signal).then((response) => response.blob());
    clip.catch(ignored("the error is thrown when the clip is due"));
    return clip;
  };
  let next = renderClip(utterances[0]);
  for (const [index, utterance] of utterances.entries()) {
    const rendering = next;
    next = renderClip(utterances[index + 1]);
    const clip = await rendering;
    if (!clip || signal.aborted) return;
    onCaption(utterance);
    await playClip(clip, signal);
  }
}

async function postTts(route: "prepare" | "speak", body: object, signal: AbortSignal): Promise<Response> {
  const response = await fetch(`/api/tts/${route}`, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify(body),
    signal,
  });
  if (response.ok) return response;
  throw new Error((await responseErrorText(response)) ?? `the voice service returned ${response.status}`);
}

/** Resolves at the end of the clip, or at once when `signal` aborts. */
async function playClip(clip: Blob, signal: AbortSignal): Promise<void> {
  const url = URL.createObjectURL(clip);
  const audio = new Audio(url);
  try {
    await new Promise<void>((resolve, reject) => {
      const fail = () => reject(new Error(UNPLAYABLE));
      audio.onended = () => resolve();
      audio.onerror = fail;
      signal.addEventListener("abort", () => resolve(), { once: true });
      audio.play().catch(fail);
    });
  } finally {
    audio.onerror = null;
    audio.pause();
    audio.removeAttribute("src");
    URL.revokeObjectURL(url);
  }
}

async function speakWithLocalSystem(
  text: string,
  botId: string | undefined,
  signal: AbortSignal,
  onCaption: (caption: string) => void,
): Promise<void> {
  if (!text) return;
  const utterance = new SpeechSynthesisUtterance(text);
  utterance.voice = findSystemVoice(botId);
  await new Promise<void>((resolve, reject) => {
    utterance.onstart = () => onCaption(text);
    utterance.onend = () => resolve();
    utterance.onerror = ({ error }) => {
      if (error === "canceled" || error === "interrupted") resolve();
      else reject(new Error("This Mac could not play its selected voice."));
    };
    signal.addEventListener("abort", () => {
      speechSynthesis.cancel();
      resolve();
    });
    try {
      speechSynthesis.speak(utterance);
    } catch {
      reject(new Error("This Mac could not start its selected voice."));
    }
  });
}
