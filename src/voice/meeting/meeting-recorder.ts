import { ignored } from "@shared/errors/ignored";
import { meetingNotesRequest } from "@shared/voice/meeting-notes";
import { translate } from "@/lib/language/translate";
import { confirmPageClose } from "@/lib/local-api/confirm-leaving";
import { Observable } from "@/lib/observable/observable";
import { microphoneProblem } from "@/lib/voice/microphone-error";
import { type Recorder, startRecording } from "@/lib/voice/recorder";
import { transcribeAudio } from "@/lib/voice/transcribe-audio";
import {
  acquireMeetingLock,
  deleteMeetingSound,
  type LostMeeting,
  recoverMeetings,
  storeMeetingSound,
} from "./meeting-sound";

const MEETING_SEGMENT_MS = 4 * 60_000;
/** The recording ends at the first piece boundary after this time. */
const MEETING_MAX_MS = 180 * 60_000;

/**
 * How long no thread may be on screen before the meeting ends. Opening another bot replaces the screen, which can take
 * a moment.
 */
const LEAVE_GRACE_MS = 1000;

interface MeetingState {
  readonly status: "idle" | "recording" | "finishing";
  /** While recording, in milliseconds since the epoch. */
  readonly startedAt?: number;
}

/** Receives the prompt that asks a bot for the meeting's notes, and the errors. */
export interface MeetingOutlet {
  /** `untranscribed` are the recordings whose words are missing in the request. */
  readonly onDone: (request: string, untranscribed: readonly Blob[]) => void;
  readonly onError: (message: string) => void;
}

interface Piece {
  readonly recording: Promise<Blob>;
  /** Undefined if the transcription failed. */
  readonly text: Promise<string | undefined>;
}

interface Meeting {
  readonly startedAt: number;
  readonly pieces: Piece[];
  recorder?: Recorder;
  timer?: ReturnType<typeof setTimeout>;
  isOver: boolean;
  /** Releases the lock that keeps other pages from recovering meetings. */
  release?: () => void;
}

/**
 * The only meeting that is being recorded or transcribed. It is recorded in pieces, each of which is transcribed while
 * the next one is recorded. It is kept outside React, because it continues while the user opens other threads and bots.
 */
let meeting: Meeting | undefined;
let outlet: MeetingOutlet | undefined;
let isOutletOpen = false;
let hasRecovered = false;

export const meetingState = new Observable<MeetingState>({ status: "idle" });

/**
 * Registers the thread on screen, which will receive the notes. The returned function unregisters it; the meeting ends
 * if no other thread is registered soon after.
 */
export function registerMeetingOutlet(shown: MeetingOutlet): () => void {
  outlet = shown;
  isOutletOpen = true;
  if (!hasRecovered) recoverMeetings(requestLostNotes).catch(ignored("the sound stays stored for the next start"));
  hasRecovered = true;
  return () => {
    isOutletOpen = false;
    setTimeout(() => isOutletOpen || stopMeeting(), LEAVE_GRACE_MS);
  };
}

export async function startMeetingRecording(): Promise<void> {
  if (meeting) return;
  const started: Meeting = { startedAt: Date.now(), pieces: [], isOver: false };
  meeting = started;
  started.release = acquireMeetingLock();
  await startPiece(started);
  if (started.isOver) return;
  addEventListener("beforeunload", confirmPageClose);
  meetingState.change({ status: "recording", startedAt: started.startedAt });
}

/** Ends the recording. Once every piece is transcribed, the registered thread gets the request for notes. */
export async function stopMeeting(): Promise<void> {
  const ended = meeting;
  if (!ended || ended.isOver) return;
  ended.isOver = true;
  clearTimeout(ended.timer);
  if (meetingState.get().status === "recording") meetingState.change({ status: "finishing", startedAt: undefined });
  finishPiece(ended);
  await requestNotes(ended, Date.now());
}

/** Transcribes a meeting whose page closed before its notes were requested. */
async function requestLostNotes({ startedAt, endedAt, pieces }: LostMeeting): Promise<void> {
  if (meeting) return;
  const recordings = pieces.map((piece) => Promise.resolve(piece));
  meeting = { startedAt, isOver: true, pieces: recordings.map(startTranscription) };
  meetingState.change({ status: "finishing" });
  await requestNotes(meeting, endedAt);
}

async function requestNotes(ended: Meeting, endedAt: number): Promise<void> {
  const texts: string[] = [];
  const untranscribed: Blob[] = [];
  for (const { recording, text } of ended.pieces) {
    // Try once more: the platform may have been unreachable only for a while.
    const heard = (await text) ?? (await transcribe(await recording));
    texts.push(heard ?? "");
    if (heard === undefined) untranscribed.push(await recording);
  }
  removeEventListener("beforeunload", confirmPageClose);
  meeting = undefined;
  const hasRecorded = meetingState.get().status === "finishing";
  meetingState.change({ status: "idle" });
  if (hasRecorded) outlet?.onDone(meetingNotesRequest(texts, ended.startedAt, endedAt), untranscribed);
  deleteMeetingSound(ended.startedAt);
  ended.release?.();
}

/** Starts the next recorder before the previous one ends, so that no word is lost in between. */
async function startPiece(current: Meeting): Promise<void> {
  clearTimeout(current.timer);
  current.timer = undefined;
  try {
    const pieceAt = Date.now();
    const recorder = await startRecording({
      onSound: (part) => meeting === current && storeMeetingSound(current.startedAt, pieceAt, part),
      // The microphone was unplugged: continue with another one.
      onLimit: () => current.recorder === recorder && current.timer !== undefined && void startPiece(current),
    });
    if (current.isOver) return recorder.cancel();
    finishPiece(current);
    current.recorder = recorder;
    current.timer = setTimeout(() => {
      if (Date.now() - current.startedAt > MEETING_MAX_MS) void stopMeeting();
      else void startPiece(current);
    }, MEETING_SEGMENT_MS);
  } catch (error) {
    if (current.isOver) return;
    outlet?.onError(microphoneProblem(error).message);
    await stopMeeting();
  }
}

function finishPiece(current: Meeting): void {
  const { recorder } = current;
  current.recorder = undefined;
  if (!recorder) return;
  current.pieces.push(startTranscription(recorder.stop().catch(() => new Blob())));
}

function startTranscription(recording: Promise<Blob>): Piece {
  return { recording, text: recording.then(transcribe) };
}

let reportedMeeting: Meeting | undefined;

/** Resolves with undefined if the transcription fails. The error is shown once per meeting. */
function transcribe(recording: Blob): Promise<string | undefined> {
  return transcribeAudio(recording).catch((error) => {
    if (reportedMeeting !== meeting) {
      outlet?.onError(translate("composer.dictation.transcribeFailed", { detail: error.message }));
    }
    reportedMeeting = meeting;
    return undefined;
  });
}
