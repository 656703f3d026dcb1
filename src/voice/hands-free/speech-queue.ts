import { readAloudPlayer } from "../read-aloud/read-aloud-player";

export interface Speaker {
  readonly id: string;
  readonly name: string;
  readonly voice?: string | undefined;
}

interface SpeechQueueOptions {
  /** While this returns false, texts whose turn comes are skipped. */
  readonly isOn: () => boolean;
  readonly onSpeak: (speaker: Speaker) => void;
  /** Called after the last text, but not after `clear`. */
  readonly onEnd: () => void;
}

/** Reads texts aloud, one after another. */
export class SpeechQueue {
  readonly #options: SpeechQueueOptions;
  #last: Promise<void> = Promise.resolve();
  #length = 0;
  /** Increases with each `clear`. */
  #generation = 0;

  constructor(options: SpeechQueueOptions) {
    this.#options = options;
  }

  get isEmpty(): boolean {
    return this.#length === 0;
  }

  add(text: string, speaker: Speaker): void {
    const generation = this.#generation;
    const isWanted = () => this.#options.isOn() && generation === this.#generation;
    this.#length++;
    this.#last = this.#last.then(async () => {
      if (!isWanted()) return;
      this.#options.onSpeak(speaker);
      await readAloudPlayer.speak(text, { botId: speaker.id, voiceId: speaker.voice });
      if (!isWanted()) return;
      this.#length--;
      if (this.isEmpty) this.#options.onEnd();
    });
  }

  /** Stops speaking at once. */
  clear(): void {
    this.#generation++;
    this.#length = 0;
    readAloudPlayer.stop();
  }
}
