import type { CallLevels } from "../call-engine";

const SAMPLES = 512;
const INTERVAL_MS = 50;
/** Amplifies the measured level, so that ordinary speech gets close to 1. */
const GAIN = 3;

export interface LevelMeter {
  add(side: keyof CallLevels, stream: MediaStream): void;
  stop(): void;
}

/** Measures the loudness of both sides of a call. */
export function createLevelMeter(onLevels: (levels: CallLevels) => void): LevelMeter {
  const analysers: Partial<Record<keyof CallLevels, AnalyserNode>> = {};
  const samples = new Float32Array(SAMPLES);
  let context: AudioContext | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;

  function levelOf(side: keyof CallLevels): number {
    const analyser = analysers[side];
    if (!analyser) return 0;
    analyser.getFloatTimeDomainData(samples);
    const sum = samples.reduce((total, sample) => total + sample * sample, 0);
    return Math.min(1, Math.sqrt(sum / SAMPLES) * GAIN);
  }
  return {
    add(side, stream) {
      try {
        context ??= new AudioContext();
        void context.resume();
        const analyser = new AnalyserNode(context, { fftSize: SAMPLES });
        context.createMediaStreamSource(stream).connect(analyser);
        analysers[side] = analyser;
        timer ??= setInterval(() => onLevels({ input: levelOf("input"), output: levelOf("output") }), INTERVAL_MS);
      } catch {
        // A stream that cannot be measured still plays.
      }
    },
    stop() {
      clearInterval(timer);
      void context?.close();
      context = undefined;
    },
  };
}
