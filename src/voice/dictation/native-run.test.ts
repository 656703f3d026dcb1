// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { activeDictationEngine, disableNativeDictation } from "@/lib/voice/dictation-engine";
import { nativeDictationError, startNativeRun } from "./native-run";
import { startDictation } from "./start-dictation";

const recording = vi.hoisted(() => ({ words: "", reachLimit() {} }));
vi.mock("@/lib/voice/recorder", () => ({
  async startRecording({ onLimit }: { onLimit(): void }) {
    recording.reachLimit = onLimit;
    return { stop: async () => new Blob(), cancel() {} };
  },
}));
vi.mock("@/lib/voice/transcribe-audio", () => ({ transcribeAudio: async () => recording.words }));

type Transcript = { readonly partial: boolean; readonly text: string };
type End = { readonly code: number; readonly reason?: string };

let text: string;
const helper = { transcripts: new Set<(heard: Transcript) => void>(), ends: new Set<(end: End) => void>() };
const field = {
  read: () => text,
  write: (next: string) => {
    text = next;
  },
};
const events = { onLevel: vi.fn(), onTranscribing: vi.fn(), onEnd: vi.fn() };
const onUnavailable = vi.fn();

function subscribeTo<Payload>(listeners: Set<(payload: Payload) => void>) {
  return (listener: (payload: Payload) => void) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  };
}
const emitTranscript = (heard: string) => {
  for (const listener of [...helper.transcripts]) listener({ partial: true, text: heard });
};
const emitEnd = (ended: End) => {
  for (const listener of [...helper.ends]) listener(ended);
};

beforeEach(() => {
  text = "Dear Ada,";
  vi.clearAllMocks();
  vi.spyOn(console, "warn").mockReturnValue();
  vi.stubGlobal("vyr", {
    platform: "win32",
    speechStart: async () => {},
    speechFinish: async () => {},
    speechStop: async () => {},
    onSpeechTranscript: subscribeTo(helper.transcripts),
    onSpeechEnd: subscribeTo(helper.ends),
  });
});
afterEach(() => {
  emitEnd({ code: 1, reason: "mic-permission" });
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test("each transcript replaces the one before, and what is typed in between stays", () => {
  startNativeRun(field, events, onUnavailable);
  emitTranscript("hel");
  emitTranscript("hello");
  expect(text).toBe("Dear Ada, hello");
  text += " (and Ben)";
  emitTranscript("hello my friends");
  emitTranscript("hello my friend");
  expect(text).toBe("Dear Ada, hello (and Ben) my friend");
});

test("words that arrive after the user has stopped speaking do not cut what is typed meanwhile", () => {
  const run = startNativeRun(field, events, onUnavailable);
  emitTranscript("I need");
  run.finish();
  text += " by Fri";
  emitTranscript("I need the report");
  text += "day";
  emitTranscript("I need the report now");
  expect(text).toBe("Dear Ada, I need the report now by Friday");
});

test("what is typed during dictation also stays in a text without spaces between words", () => {
  text = "";
  startNativeRun(field, events, onUnavailable);
  emitTranscript("今日は");
  text += "（月曜）";
  emitTranscript("今日はいい天気です");
  expect(text).toBe("今日は（月曜）いい天気です");
});

test("a new run replaces and ends one that never received its end event", () => {
  startNativeRun(field, events, onUnavailable);
  emitTranscript("one");
  let other = "";
  const write = (next: string) => {
    other = next;
  };
  startNativeRun({ read: () => other, write }, events, onUnavailable);
  emitTranscript("two");
  expect([text, other]).toEqual(["Dear Ada, one", "two"]);
  expect(events.onEnd).toHaveBeenCalledOnce();
});

test.each([
  { end: { code: 1, reason: "helper-build-failed" }, records: true },
  { end: { code: 2, reason: "unsupported-platform" }, records: true },
  { end: { code: 1, reason: "mic-permission" }, records: false },
  { end: { code: 1, reason: "no-microphone" }, records: false },
])("after $end.reason it records instead: $records", ({ end: ended, records }) => {
  startNativeRun(field, events, onUnavailable);
  emitEnd(ended);
  expect(onUnavailable).toHaveBeenCalledTimes(records ? 1 : 0);
  if (!records) expect(events.onEnd).toHaveBeenCalledWith(nativeDictationError(ended.code, ended.reason, "win32"));
});

test("a helper that fails after the user has stopped does not turn the microphone on again", () => {
  startNativeRun(field, events, onUnavailable).finish();
  emitEnd({ code: 1, reason: "helper-build-failed" });
  expect(onUnavailable).not.toHaveBeenCalled();
  expect(events.onEnd).toHaveBeenCalledOnce();
});

test("a recogniser that heard nothing is not used again", () => {
  expect(activeDictationEngine()).toBe("native");
  startNativeRun(field, events, onUnavailable);
  emitEnd({ code: 0 });
  expect(events.onEnd).toHaveBeenCalledWith({ message: expect.stringContaining("heard nothing") });
  expect(activeDictationEngine()).toBe("whisper");
});

test.each([
  { by: "the recogniser", start: () => startNativeRun(field, events, onUnavailable) },
  { by: "the platform", start: () => startDictation(field, events) },
])("a dictation in which $by heard nothing says so", async ({ start }) => {
  vi.useFakeTimers();
  disableNativeDictation(); // so that `startDictation` records
  const run = start();
  await vi.advanceTimersByTimeAsync(100);
  run.finish();
  await vi.advanceTimersByTimeAsync(6000);
  vi.useRealTimers();
  expect(events.onEnd).toHaveBeenCalledExactlyOnceWith({ message: expect.stringContaining("Nothing was heard") });
  expect(text).toBe("Dear Ada,");
});

test.each([
  { written: "Dear Ada, hello, please", typed: ", please" },
  { written: "Dear Ada, hello by Fri", typed: " by Fri" },
  { written: "Dear Ada, hello by ", typed: "by " },
])("“$typed”, typed while a recording is transcribed, continues its words", async ({ written, typed }) => {
  recording.words = "hello";
  disableNativeDictation();
  const run = startDictation(field, events);
  await new Promise((resolve) => setTimeout(resolve)); // the microphone opens
  run.finish();
  text += typed;
  await vi.waitFor(() => expect(events.onEnd).toHaveBeenCalled());
  expect(text).toBe(written);
});

test("a recording that ends at its time limit says so, because the user may still be speaking", async () => {
  recording.words = "hello";
  startDictation(field, events);
  await new Promise((resolve) => setTimeout(resolve)); // the microphone opens
  recording.reachLimit();
  await vi.waitFor(() => expect(events.onEnd).toHaveBeenCalled());
  expect(events.onEnd).toHaveBeenCalledExactlyOnceWith({ message: expect.stringContaining("Dictation has ended") });
  expect(text).toBe("Dear Ada, hello");
});
