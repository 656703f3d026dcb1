import { translate } from "@/lib/language/translate";
import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { activeDictationEngine } from "@/lib/voice/dictation-engine";
import { microphoneProblem, type VoiceProblem } from "@/lib/voice/microphone-error";
import { type Recorder, startRecording } from "@/lib/voice/recorder";
import { transcribeAudio } from "@/lib/voice/transcribe-audio";
import { appendDictatedText, type DictatedField, fieldAfterSpeech } from "./dictated-text";
import { startNativeRun } from "./native-run";
import type { DictationEvents, DictationRun } from "./run";

/** Listens with the system's recogniser, or else records and has the platform transcribe the recording. */
export function startDictation(field: DictatedField, events: DictationEvents): DictationRun {
  const record = () => startRecordedRun(field, events);
  if (activeDictationEngine() !== "native") return record();
  let run: DictationRun = startNativeRun(field, events, () => {
    run = record();
  });
  return { finish: () => run.finish() };
}

function startRecordedRun(field: DictatedField, events: DictationEvents): DictationRun {
  let recorder: Recorder | undefined;
  let isFinished = false;

  async function listen(): Promise<void> {
    const onLimit = () => finishRecording({ message: translate("composer.dictation.ended") });
    const started = await startRecording({ onLevel: events.onLevel, onLimit });
    if (isFinished) started.cancel();
    else recorder = started;
  }
  async function transcribe({ stop }: Recorder, notice?: VoiceProblem): Promise<void> {
    events.onTranscribing();
    const target = fieldAfterSpeech(field);
    const recording = await stop();
    try {
      const text = await confirmPageCloseDuring(transcribeAudio(recording));
      if (!text) return events.onEnd({ message: translate("composer.dictation.heardNothing") });
      target.write(appendDictatedText(target.read(), text));
      events.onEnd(notice);
    } catch (error) {
      events.onUntranscribed?.(recording);
      throw error;
    }
  }
  /** `notice` is the reason to show if the user did not end the recording. */
  function finishRecording(notice?: VoiceProblem): void {
    if (isFinished) return;
    isFinished = true;
    if (!recorder) events.onEnd();
    else
      transcribe(recorder, notice).catch((error) =>
        events.onEnd({ message: translate("composer.dictation.transcribeFailed", { detail: error.message }) }),
      );
  }

  listen().catch((error) => {
    if (!isFinished) events.onEnd(microphoneProblem(error));
    isFinished = true;
  });
  return { finish: () => finishRecording() };
}
