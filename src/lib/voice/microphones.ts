import { ignored } from "@shared/errors/ignored";
import { desktopBridge } from "@/lib/bridge/bridge";
import { readStoredText, removeStored, writeStoredText } from "@/lib/storage/stored";

const MICROPHONE_KEY = "orvane.dictation.mic.v1";
const LEVEL_INTERVAL_MS = 50;
/** Scales the volume of normal speech (root mean square) to most of the range from 0 to 1. */
const LEVEL_GAIN = 6;
/** Device ids that are aliases of another device, or that hide the device's identity. */
const ALIAS_IDS = ["", "default", "communications"];

export interface Microphone {
  readonly deviceId: string;
  readonly label: string;
}

/** Whether audio can be recorded, which only the desktop app supports. */
export function canRecordAudio(): boolean {
  const isDesktop = ["win32", "darwin", "linux"].includes(desktopBridge()?.platform ?? "");
  return (
    isDesktop && typeof navigator.mediaDevices?.getUserMedia === "function" && typeof MediaRecorder !== "undefined"
  );
}

/** The id of the chosen microphone; empty for the system default. */
export function selectedMicrophone(): string {
  return readStoredText(MICROPHONE_KEY) ?? "";
}

export function setSelectedMicrophone(deviceId: string): void {
  if (deviceId) writeStoredText(MICROPHONE_KEY, deviceId);
  else removeStored(MICROPHONE_KEY);
}

export async function listMicrophones(): Promise<Microphone[]> {
  let inputs = await audioInputs();
  // Browsers reveal the device labels only after a microphone has been opened once.
  if (inputs.length > 0 && inputs.every(({ label }) => !label)) {
    await openMicrophone("").then(stopTracks, ignored("without permission, the list has no labels"));
    inputs = await audioInputs();
  }
  return inputs
    .filter(({ deviceId }) => !ALIAS_IDS.includes(deviceId))
    .map(({ deviceId, label }, index) => ({ deviceId, label: label || `Microphone ${index + 1}` }));
}

/** Opens a microphone, falling back to the system default if the device is gone. The caller must call `stopTracks`. */
export async function openMicrophone(deviceId = selectedMicrophone()): Promise<MediaStream> {
  const audio = { channelCount: 1, echoCancellation: true, noiseSuppression: true, autoGainControl: true };
  if (!deviceId) return navigator.mediaDevices.getUserMedia({ audio });
  return navigator.mediaDevices
    .getUserMedia({ audio: { ...audio, deviceId: { exact: deviceId } } })
    .catch((error: Error) => {
      if (error.name === "NotFoundError" || error.name === "OverconstrainedError") return openMicrophone("");
      throw error;
    });
}

export function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}

/** Reports the stream's loudness, from 0 to 1, until the returned function is called. */
export function watchMicLevel(stream: MediaStream, onLevel: (level: number) => void): () => void {
  const context = new AudioContext();
  try {
    const analyser = new AnalyserNode(context, { fftSize: 1024 });
    context.createMediaStreamSource(stream).connect(analyser);
    const samples = new Float32Array(analyser.fftSize);
    const timer = setInterval(() => {
      analyser.getFloatTimeDomainData(samples);
      const meanSquare = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
      onLevel(Math.min(1, Math.sqrt(meanSquare) * LEVEL_GAIN));
    }, LEVEL_INTERVAL_MS);
    return () => {
      clearInterval(timer);
      void context.close();
    };
  } catch (error) {
    void context.close();
    throw error;
  }
}

async function audioInputs(): Promise<MediaDeviceInfo[]> {
  return (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === "audioinput");
}
