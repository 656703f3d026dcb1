import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { finalTurns, INITIAL_CALL_STATE } from "../call-engine";
import { createConnectionWatchdog } from "./connection-watchdog";
import {
  instructionsUpdate,
  type RealtimeSession,
  realtimeEvent,
  reduceRealtimeEvent,
  transcriptionSessionUpdate,
  turnDetectionConfig,
  turnTakingUpdate,
} from "./realtime-events";

test("events of a session become the call's turns", () => {
  const events = [
    { type: "input_audio_buffer.committed", item_id: "u1" },
    { type: "response.audio_transcript.delta", item_id: "a1", delta: "You said" },
    { type: "conversation.item.input_audio_transcription.completed", item_id: "u1", transcript: " hi " },
    { type: "output_audio_buffer.started" },
    { type: "response.audio_transcript.done", item_id: "a1" },
    { type: "response.done" },
    { type: "conversation.item.done", item: { type: "function_call_output", id: "f1", output: "two\n pages" } },
    { type: "input_audio_buffer.committed", item_id: "u2" },
    { type: "error", error: { code: "response_cancel_not_active", message: "Nothing to cancel" } },
  ];
  const state = events.reduce(
    (last, event) => reduceRealtimeEvent(last, realtimeEvent.parse(event)),
    INITIAL_CALL_STATE,
  );
  expect(finalTurns(state).map(({ role, text }) => [role, text])).toEqual([
    ["user", "hi"],
    ["assistant", "You said"],
    ["assistant", "Result: two pages"],
  ]);
  expect(state).toMatchObject({ speaking: "", agentTalking: true, error: null }); // its voice is still playing
});

test("turns are detected by the channel's settings", () => {
  expect(turnDetectionConfig({ input_mode: "ptt", vad_type: "semantic_vad" })).toBeNull();
  expect(turnDetectionConfig({ vad_type: "semantic_vad" })).toMatchObject({ type: "semantic_vad", eagerness: "auto" });
  expect(turnDetectionConfig({ vad_threshold: 0, silence_ms: 450 })).toMatchObject({
    threshold: 0,
    silence_duration_ms: 450,
  });
  expect(turnDetectionConfig(null)).toMatchObject({
    type: "server_vad",
    threshold: 0.6,
    silence_duration_ms: 650,
    prefix_padding_ms: 300,
  });
});

test.each<[string, RealtimeSession, object]>([
  ["nested", { type: "realtime" }, { type: "realtime", audio: { input: { turn_detection: null } } }],
  ["nested, by its audio", { audio: {} }, { type: "realtime", audio: { input: { turn_detection: null } } }],
  ["flat", {}, { turn_detection: null }],
])("a %s session gets updates in its own form", (_, session, update) => {
  expect(turnTakingUpdate(session, { input_mode: "ptt" })).toEqual({ type: "session.update", session: update });
  expect("type" in (instructionsUpdate(session, "new") as { session: object }).session).toBe("type" in update);
});

test("transcription is asked for only where it is off", () => {
  const [nested, flat] = [{ audio: { input: { transcription: {} } } }, { input_audio_transcription: {} }];
  expect([nested, flat].map(transcriptionSessionUpdate)).toEqual([undefined, undefined]);
  expect([{ type: "realtime" }, {}].map(transcriptionSessionUpdate)).toEqual([
    { type: "session.update", session: { type: "realtime", audio: { input: { transcription: expect.anything() } } } },
    { type: "session.update", session: { input_audio_transcription: expect.anything() } },
  ]);
});

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test("a connection may recover; one that stays lost is reported once", () => {
  const [onDropped, restartIce] = [vi.fn(), vi.fn()];
  const watchdog = createConnectionWatchdog({ onDropped, restartIce });
  watchdog.handleStateChange("disconnected");
  vi.advanceTimersByTime(4900);
  watchdog.handleStateChange("connected");
  vi.advanceTimersByTime(10_000);
  watchdog.handleStateChange("failed");
  expect([restartIce, onDropped].map(({ mock }) => mock.calls.length)).toEqual([1, 0]);
  watchdog.handleStateChange("failed");
  watchdog.handleStateChange("disconnected");
  vi.advanceTimersByTime(10_000);
  expect([restartIce, onDropped].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
});
