import { z } from "zod";
import { type LiveCallSettings, VAD_DEFAULTS } from "@/lib/calls/live-call-settings";
import { clipText } from "@/lib/text/clip-text";
import { type LiveCallState, upsertTurn } from "../call-engine";

const TRANSCRIPTION_MODEL = "gpt-4o-mini-transcribe";
const TOOL_OUTPUT_MAX = 1500;

const optionalText = z.string().optional().catch(undefined);

/** A session as the service describes it when it begins. */
const realtimeSession = z.looseObject({
  type: optionalText,
  audio: z
    .looseObject({ input: z.looseObject({ transcription: z.unknown().optional() }).optional().catch(undefined) })
    .optional()
    .catch(undefined),
  input_audio_transcription: z.unknown().optional(),
});

export type RealtimeSession = z.infer<typeof realtimeSession>;

export const realtimeEvent = z.object({
  type: z.string(),
  session: realtimeSession.optional().catch(undefined),
  item_id: optionalText,
  delta: optionalText,
  transcript: optionalText,
  text: optionalText,
  item: z.object({ type: optionalText, id: optionalText, output: optionalText }).optional().catch(undefined),
  error: z.object({ code: optionalText, message: optionalText }).optional().catch(undefined),
});

export type RealtimeEvent = z.infer<typeof realtimeEvent>;

export function reduceRealtimeEvent(state: LiveCallState, event: RealtimeEvent): LiveCallState {
  const { item_id: itemId, transcript, item, error } = event;
  switch (event.type) {
    case "input_audio_buffer.speech_started":
      return { ...state, personTalking: true };
    case "input_audio_buffer.speech_stopped":
      return { ...state, personTalking: false };
    case "input_audio_buffer.committed":
      return itemId ? upsertTurn(state, itemId, "user", null) : state;
    case "conversation.item.input_audio_transcription.completed":
      return itemId && transcript !== undefined ? upsertTurn(state, itemId, "user", transcript.trim()) : state;
    case "response.output_audio_transcript.delta":
    case "response.audio_transcript.delta":
    case "response.output_text.delta":
    case "response.text.delta": {
      const next = itemId ? upsertTurn(state, itemId, "assistant", null) : state;
      return { ...next, speaking: next.speaking + (event.delta ?? ""), agentTalking: true };
    }
    case "response.output_audio_transcript.done":
    case "response.audio_transcript.done":
    case "response.output_text.done":
    case "response.text.done": {
      const text = transcript ?? event.text ?? state.speaking;
      return { ...(itemId ? upsertTurn(state, itemId, "assistant", text.trim()) : state), speaking: "" };
    }
    case "conversation.item.created":
    case "conversation.item.added":
    case "conversation.item.done": {
      if (item?.type !== "function_call_output" || !item.id || !item.output?.trim()) return state;
      return upsertTurn(state, item.id, "assistant", `Result: ${clipText(item.output, TOOL_OUTPUT_MAX)}`);
    }
    case "output_audio_buffer.started":
      return { ...state, agentTalking: true, audioPlaying: true };
    case "output_audio_buffer.stopped":
    case "output_audio_buffer.cleared":
      return { ...state, agentTalking: false, audioPlaying: false };
    case "response.done":
      return { ...state, agentTalking: state.audioPlaying };
    case "error":
      if (error?.code === "response_cancel_not_active") return state;
      return { ...state, error: error?.message ?? "The voice connection reported an error." };
    default:
      return state;
  }
}

/** The setting for how the service detects the end of the user's turns. Null if this client commits them itself. */
export function turnDetectionConfig(settings: LiveCallSettings | null): object | null {
  const { input_mode, vad_type, vad_threshold, silence_ms } = settings ?? {};
  if (input_mode === "ptt") return null;
  const responses = { create_response: true, interrupt_response: true };
  if (vad_type === "semantic_vad") return { type: "semantic_vad", eagerness: "auto", ...responses };
  return {
    type: "server_vad",
    threshold: vad_threshold ?? VAD_DEFAULTS.threshold,
    silence_duration_ms: silence_ms ?? VAD_DEFAULTS.silenceMs,
    prefix_padding_ms: VAD_DEFAULTS.prefixPaddingMs,
    ...responses,
  };
}

/** Whether the session nests its audio settings under `audio`, as newer services do. */
function isNestedRealtimeSession({ type, audio }: RealtimeSession): boolean {
  return type === "realtime" || audio !== undefined;
}

export function instructionsUpdate(session: RealtimeSession, instructions: string): object {
  const type = isNestedRealtimeSession(session) ? { type: "realtime" } : {};
  return { type: "session.update", session: { ...type, instructions } };
}

export function turnTakingUpdate(session: RealtimeSession, settings: LiveCallSettings | null): object {
  const turn_detection = turnDetectionConfig(settings);
  return {
    type: "session.update",
    session: isNestedRealtimeSession(session)
      ? { type: "realtime", audio: { input: { turn_detection } } }
      : { turn_detection },
  };
}

/** The event that enables transcription of the user's speech. Undefined if the session transcribes already. */
export function transcriptionSessionUpdate(session: RealtimeSession): object | undefined {
  const isNested = isNestedRealtimeSession(session);
  if (isNested ? session.audio?.input?.transcription : session.input_audio_transcription) return undefined;
  const transcription = { model: TRANSCRIPTION_MODEL };
  return {
    type: "session.update",
    session: isNested
      ? { type: "realtime", audio: { input: { transcription } } }
      : { input_audio_transcription: transcription },
  };
}
