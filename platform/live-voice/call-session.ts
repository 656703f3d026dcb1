import { randomUUID } from "node:crypto";
import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { readSound, SAMPLE_RATE } from "../speech/read-sound";
import { type SpeechVoice, speak } from "../speech/speak";
import { recogniseSpeech } from "../speech/transcribe";
import { type CallSettings, SEMANTIC_DETECTION } from "./call-settings";
import { GREETING, responseTo, type ToolRun, type Tools, type VoiceResponse } from "./responses";
import { type TurnDetection, TurnDetector } from "./turn-detector";

/** The connection to a call's client: JSON events, and mono audio samples at `SAMPLE_RATE`. */
export interface CallLine {
  send(event: { readonly type: string; readonly [field: string]: unknown }): void;
  /** Plays audio in real time. Resolves at its end or when `signal` aborts. */
  play(sound: Int16Array, signal: AbortSignal): Promise<void>;
}

export interface CallOptions {
  readonly instructions: string;
  readonly settings: CallSettings;
  /** The tools that the bot can call; undefined for a session without tools. */
  readonly tools?: Tools;
}

/** The simulated duration of a tool call, so that the app shows its progress. */
const TOOL_MS = 600;
const LOW_VOICES = /^(?:quartz|stone|bossa|tempo|delta|cinder|cedar|ash|verse|echo)$/;

const turnDetection = z
  .looseObject({ type: z.string(), threshold: z.number().optional(), silence_duration_ms: z.number().optional() })
  .nullable();

/** The events that a client may send. Others are ignored. */
const clientEvent = z.discriminatedUnion("type", [
  z.object({
    type: z.literal("session.update"),
    session: z.object({
      instructions: z.string().optional(),
      audio: z
        .object({
          input: z.object({ turn_detection: turnDetection.optional(), transcription: z.looseObject({}).optional() }),
        })
        .optional(),
    }),
  }),
  z.object({ type: z.literal("input_audio_buffer.clear") }),
  z.object({ type: z.literal("input_audio_buffer.commit") }),
  z.object({ type: z.literal("response.create") }),
  z.object({ type: z.literal("response.cancel") }),
  z.object({ type: z.literal("output_audio_buffer.clear") }),
]);

/**
 * A call with the stand-in for the live-voice service. It detects the user's turns in the received audio, transcribes
 * them and speaks a response. It is used for both kinds of connection: the player page's and the app's own.
 */
export class CallSession {
  readonly #line: CallLine;
  readonly #tools: Tools | undefined;
  readonly #voice: SpeechVoice;
  readonly #ended = new AbortController();
  readonly #detector: TurnDetector;
  #instructions: string;
  #transcribes = false;
  /** The transcript of the user's latest turn. */
  #heard = Promise.resolve("");
  /** Aborts the bot's current response while it is being generated or spoken. */
  #response: AbortController | undefined;

  constructor(line: CallLine, { instructions, settings, tools }: CallOptions) {
    this.#line = line;
    this.#tools = tools;
    this.#instructions = instructions;
    this.#voice = LOW_VOICES.test(settings.voice ?? "") ? "rms" : "slt";
    this.#detector = new TurnDetector(settings.turnDetection);
  }

  /** Starts the session. Call this once events can be sent. */
  start(): void {
    this.#line.send({ type: "session.created", session: { type: "realtime", audio: { input: {} } } });
    this.#respond(async () => ({ text: GREETING }));
  }

  end(): void {
    this.#response?.abort();
    this.#ended.abort();
  }

  receiveAudio(frame: Int16Array): void {
    const turn = this.#detector.add(frame);
    if (turn?.type === "started") {
      this.#line.send({ type: "input_audio_buffer.speech_started" });
      this.#response?.abort();
    }
    if (turn?.type === "stopped") {
      this.#line.send({ type: "input_audio_buffer.speech_stopped" });
      this.#commit(turn.speech);
      this.#respond(() => this.#findResponse());
    }
  }

  receive(message: unknown): void {
    const { data: event } = clientEvent.safeParse(message);
    switch (event?.type) {
      case "session.update": {
        const { instructions, audio } = event.session;
        if (instructions !== undefined) this.#instructions = instructions;
        if (audio?.input.transcription) this.#transcribes = true;
        if (audio?.input.turn_detection !== undefined) {
          this.#detector.detection = readTurnDetection(audio.input.turn_detection);
        }
        break;
      }
      case "input_audio_buffer.clear":
        this.#detector.takeSpeech();
        break;
      case "input_audio_buffer.commit":
        this.#commit(this.#detector.takeSpeech());
        break;
      case "response.create":
        this.#respond(() => this.#findResponse());
        break;
      case "response.cancel":
        if (this.#response) this.#response.abort();
        else this.#fail("There is no response to cancel", "response_cancel_not_active");
        break;
      case "output_audio_buffer.clear": // Cancelling the response has already cleared the buffer.
      case undefined:
        break;
    }
  }

  #commit(speech: Int16Array): void {
    const item_id = randomUUID();
    this.#line.send({ type: "input_audio_buffer.committed", item_id });
    this.#heard = recogniseSpeech(speech, this.#ended.signal);
    this.#heard.then((transcript) => {
      if (!this.#transcribes) return;
      this.#line.send({ type: "conversation.item.input_audio_transcription.completed", item_id, transcript });
    }, ignored("the response reports it"));
  }

  async #findResponse(): Promise<VoiceResponse | undefined> {
    const heard = await this.#heard;
    return heard ? responseTo(heard, this.#instructions, this.#tools) : undefined;
  }

  /** Generates and speaks a response. Interrupts the current one. */
  #respond(find: () => Promise<VoiceResponse | undefined>): void {
    this.#response?.abort();
    const controller = new AbortController();
    this.#response = controller;
    const { signal } = controller;
    find()
      .then(async (response) => {
        if (!response || signal.aborted) return;
        if (response.tool) await this.#runTool(response.tool, signal);
        await this.#speakText(response.text, signal);
      })
      .catch((error) => {
        if (!signal.aborted && !this.#ended.signal.aborted) this.#fail(reasonOf(error));
      })
      .finally(() => {
        if (this.#response === controller) this.#response = undefined;
        this.#line.send({ type: "response.done" });
      });
  }

  async #runTool(tool: ToolRun, signal: AbortSignal): Promise<void> {
    const { name, result, images } = tool;
    const id = randomUUID();
    this.#line.send({ type: "tool", id, name, status: "called", arguments: tool.arguments });
    await wait(TOOL_MS, undefined, { signal });
    this.#line.send({ type: "tool", id, name, status: "done", result, images });
  }

  /**
   * Speaks the text and sends its words as they are played. If interrupted, the turn contains only the words that were
   * played.
   */
  async #speakText(text: string, signal: AbortSignal): Promise<void> {
    const item_id = randomUUID();
    const sound = await readSound(await speak(text, this.#voice, signal));
    if (signal.aborted) return;
    this.#line.send({ type: "output_audio_buffer.started" });
    const words = text.split(/(?<=\s)/);
    const wordMs = ((sound.length / SAMPLE_RATE) * 1000) / words.length;
    let transcript = "";
    const appendTranscript = (delta: string) => {
      transcript += delta;
      this.#line.send({ type: "response.output_audio_transcript.delta", item_id, delta });
    };
    appendTranscript(words.shift() ?? "");
    const timer = setInterval(() => words.length > 0 && appendTranscript(words.shift() ?? ""), wordMs);
    await this.#line.play(sound, signal).finally(() => clearInterval(timer));
    if (!signal.aborted && words.length > 0) appendTranscript(words.join(""));
    this.#line.send({ type: "response.output_audio_transcript.done", item_id, transcript });
    this.#line.send({ type: signal.aborted ? "output_audio_buffer.cleared" : "output_audio_buffer.stopped" });
  }

  #fail(message: string, code?: string): void {
    this.#line.send({ type: "error", error: { message, code } });
  }
}

function readTurnDetection(wanted: z.infer<typeof turnDetection>): TurnDetection {
  if (!wanted) return null;
  return wanted.type === "semantic_vad"
    ? SEMANTIC_DETECTION
    : { threshold: wanted.threshold ?? 0.6, silenceMs: wanted.silence_duration_ms ?? 650 };
}
