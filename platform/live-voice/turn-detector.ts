import { SAMPLE_RATE } from "../speech/read-sound";

/** How a session decides that the user has finished a turn; null if the client commits the turns itself. */
export type TurnDetection = {
  /** The loudness that counts as speech, from 0 to 1. */
  readonly threshold: number;
  readonly silenceMs: number;
} | null;

export type TurnEvent = { readonly type: "started" } | { readonly type: "stopped"; readonly speech: Int16Array };

/**
 * The loudness that a threshold of 1 corresponds to. Speech at arm's length reaches about a tenth of full scale, so
 * thresholds only cover quiet levels.
 */
const FULL_THRESHOLD = 0.025;
/** The minimum duration of speech. Shorter sounds are clicks and coughs. */
const SPEECH_MIN_MS = 120;
/** How much audio before the first loud sound belongs to the turn, because words start softly. */
const LEAD_IN_MS = 300;
/** The maximum duration of a turn. It prevents continuous noise from filling the memory. */
const TURN_MAX_MS = 60_000;

const MS = SAMPLE_RATE / 1000;

/** Collects the user's audio and detects turns in it. */
export class TurnDetector {
  detection: TurnDetection;
  #frames: Int16Array[] = [];
  #length = 0;
  #loudLength = 0;
  #quietLength = 0;
  #isSpeaking = false;

  constructor(detection: TurnDetection) {
    this.detection = detection;
  }

  add(frame: Int16Array): TurnEvent | undefined {
    this.#frames.push(frame);
    this.#length += frame.length;
    if (!this.detection) {
      this.#discardAllBut(TURN_MAX_MS);
      return undefined;
    }
    const isLoud = loudnessOf(frame) > this.detection.threshold * FULL_THRESHOLD;
    this.#quietLength = isLoud ? 0 : this.#quietLength + frame.length;
    if (isLoud) this.#loudLength += frame.length;
    if (this.#isSpeaking) {
      if (this.#quietLength < this.detection.silenceMs * MS && this.#length < TURN_MAX_MS * MS) return undefined;
      return { type: "stopped", speech: this.takeSpeech() };
    }
    if (this.#quietLength > SPEECH_MIN_MS * MS) this.#loudLength = 0;
    if (this.#loudLength >= SPEECH_MIN_MS * MS) {
      this.#isSpeaking = true;
      return { type: "started" };
    }
    this.#discardAllBut(LEAD_IN_MS + SPEECH_MIN_MS);
    return undefined;
  }

  /** Returns and clears the collected audio. */
  takeSpeech(): Int16Array {
    const speech = new Int16Array(this.#length);
    let offset = 0;
    for (const frame of this.#frames) {
      speech.set(frame, offset);
      offset += frame.length;
    }
    this.#frames = [];
    this.#length = this.#loudLength = this.#quietLength = 0;
    this.#isSpeaking = false;
    return speech;
  }

  /** Discards all audio except the last `keptMs` milliseconds. */
  #discardAllBut(keptMs: number): void {
    let [first] = this.#frames;
    while (first && this.#length - first.length >= keptMs * MS) {
      this.#frames.shift();
      this.#length -= first.length;
      [first] = this.#frames;
    }
  }
}

/** Returns the root mean square of the samples, from 0 to 1. */
function loudnessOf(frame: Int16Array): number {
  const sum = frame.reduce((total, sample) => total + sample * sample, 0);
  return Math.sqrt(sum / frame.length) / 0x8000;
}
