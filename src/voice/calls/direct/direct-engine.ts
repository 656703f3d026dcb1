import { ignored } from "@shared/errors/ignored";
import { tryParseJson } from "@shared/values/try-parse-json";
import type { CallTurn } from "@shared/voice/call-transcript";
import type { LiveCallSettings } from "@/lib/calls/live-call-settings";
import {
  type CallEngine,
  type CallEngineOptions,
  droppedCall,
  finalTurns,
  INITIAL_CALL_STATE,
  type LiveCallState,
} from "../call-engine";
import { createConnectionWatchdog } from "./connection-watchdog";
import { createLevelMeter } from "./level-meter";
import {
  instructionsUpdate,
  type RealtimeSession,
  realtimeEvent,
  reduceRealtimeEvent,
  transcriptionSessionUpdate,
  turnTakingUpdate,
} from "./realtime-events";

const GATHERING_TIMEOUT_MS = 2500;
const NOT_OPEN = "The voice connection is not open.";

export interface LiveAnswer {
  readonly sdp: string;
  readonly sonvik_session_id?: string;
  readonly settings?: LiveCallSettings | null;
}

export interface DirectCallOptions extends CallEngineOptions {
  /** Sends the WebRTC offer to the platform, which opens the session and returns its answer. */
  readonly answer: (sdp: string) => Promise<LiveAnswer>;
  readonly saveTurns: (sessionId: string, turns: readonly CallTurn[]) => Promise<unknown>;
}

/** Runs a call over its own WebRTC connection: audio in both directions, and a data channel for events. */
export function startDirectCall({ answer, saveTurns, mount, onState, onLevels }: DirectCallOptions): CallEngine {
  const peer = new RTCPeerConnection();
  const speaker = createSpeaker();
  const meter = onLevels && createLevelMeter(onLevels);
  let state = INITIAL_CALL_STATE;
  let microphone: MediaStream | undefined;
  let session: RealtimeSession | undefined;
  let sessionId: string | undefined;
  /** Undefined until the platform has sent them. */
  let settings: LiveCallSettings | null | undefined;
  let isMuted = false;
  let isEnded = false;

  (mount ?? document.body).append(speaker);
  peer.ontrack = ({ streams: [stream], track }) => {
    const voice = stream ?? new MediaStream([track]);
    speaker.srcObject = voice;
    meter?.add("output", voice);
  };
  const channel = peer.createDataChannel("oai-events");
  channel.onmessage = ({ data }) => handleEvent(data);
  const watchdog = createConnectionWatchdog({
    onDropped: () => updateState(droppedCall(state)),
    restartIce: () => peer.restartIce(),
  });
  peer.onconnectionstatechange = () => watchdog.handleStateChange(peer.connectionState);

  function updateState(next: LiveCallState): void {
    if (next === state || isEnded) return;
    state = next;
    onState(state);
  }

  function handleEvent(data: unknown): void {
    const event = realtimeEvent.safeParse(tryParseJson(String(data))).data;
    if (!event) return;
    if (event.type === "session.created") {
      const created: RealtimeSession = event.session ?? {};
      session = created;
      const transcription = transcriptionSessionUpdate(created);
      if (transcription) sendEvent(transcription);
      applyTurnTaking();
    }
    updateState(reduceRealtimeEvent(state, event));
  }

  function sendEvent(event: object): boolean {
    if (channel.readyState !== "open") return false;
    try {
      channel.send(JSON.stringify(event));
      return true;
    } catch {
      return false;
    }
  }

  async function startSession(): Promise<void> {
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: { echoCancellation: true, noiseSuppression: true, autoGainControl: true },
    });
    microphone = stream;
    if (isEnded) return stopMicrophone();
    for (const track of stream.getTracks()) {
      track.onended = () => updateState({ ...state, error: "The microphone is gone. Connect one, then call again." });
      peer.addTrack(track, stream);
    }
    meter?.add("input", stream);
    await peer.setLocalDescription(await peer.createOffer());
    await waitForIceCandidates(peer);
    if (isEnded) return;
    const answered = await answer(peer.localDescription?.sdp ?? "");
    sessionId = answered.sonvik_session_id;
    if (isEnded) return;
    settings = answered.settings ?? null;
    await peer.setRemoteDescription({ type: "answer", sdp: answered.sdp });
    applyTurnTaking();
  }

  /** Needs both the session and the settings, which arrive in either order. */
  function applyTurnTaking(): void {
    if (!session || settings === undefined) return;
    sendEvent(turnTakingUpdate(session, settings));
    const pushToTalk = settings?.input_mode === "ptt";
    if (pushToTalk) setMicrophoneOpen(false);
    if (pushToTalk !== state.pushToTalk) updateState({ ...state, pushToTalk });
  }

  function setMicrophoneOpen(isOpen: boolean): void {
    for (const track of microphone?.getTracks() ?? []) track.enabled = isOpen;
  }
  function stopMicrophone(): void {
    for (const track of microphone?.getTracks() ?? []) track.stop();
  }

  function cancelResponse(): void {
    sendEvent({ type: "response.cancel" });
    sendEvent({ type: "output_audio_buffer.clear" });
  }

  function releaseResources(): void {
    isEnded = true;
    watchdog.dispose();
    meter?.stop();
    stopMicrophone();
    channel.close();
    peer.close();
    speaker.srcObject = null;
    speaker.remove();
  }

  return {
    started: startSession().catch((error) => {
      if (isEnded) return; // the call ended while it was starting
      releaseResources();
      throw error;
    }),
    async setMuted(muted) {
      isMuted = muted;
      if (!microphone) throw new Error("The microphone is not on yet.");
      setMicrophoneOpen(!muted && !state.pushToTalk);
    },
    async setTalking(down) {
      if (!state.pushToTalk) return;
      if (down) {
        sendEvent({ type: "input_audio_buffer.clear" });
        if (state.agentTalking) cancelResponse();
        setMicrophoneOpen(!isMuted);
        updateState({ ...state, personTalking: true });
        return;
      }
      setMicrophoneOpen(false);
      updateState({ ...state, personTalking: false });
      const isSent = sendEvent({ type: "input_audio_buffer.commit" }) && sendEvent({ type: "response.create" });
      if (!isSent) throw new Error(NOT_OPEN);
    },
    async updateInstructions(text) {
      if (!isEnded && session) sendEvent(instructionsUpdate(session, text));
    },
    interrupt: cancelResponse,
    async end() {
      const turns = finalTurns(state);
      if (!isEnded && sessionId && turns.length > 0) {
        saveTurns(sessionId, turns).catch(ignored("the thread also gets the transcript"));
      }
      releaseResources();
      return turns;
    },
  };
}

function createSpeaker(): HTMLAudioElement {
  const speaker = document.createElement("audio");
  speaker.autoplay = true;
  speaker.ariaHidden = "true";
  speaker.style.cssText = "position:fixed;width:1px;height:1px;opacity:0.01;pointer-events:none";
  return speaker;
}

/** Resolves when the offer contains all ICE candidates of this machine, or after a timeout without all of them. */
function waitForIceCandidates(peer: RTCPeerConnection): Promise<void> {
  return new Promise((resolve) => {
    if (peer.iceGatheringState === "complete") return resolve();
    const timer = setTimeout(resolve, GATHERING_TIMEOUT_MS);
    peer.onicegatheringstatechange = () => {
      if (peer.iceGatheringState !== "complete") return;
      clearTimeout(timer);
      resolve();
    };
  });
}
