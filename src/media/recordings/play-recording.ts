export interface PlaybackListener {
  readonly onPosition: (seconds: number) => void;
  readonly onEnd: () => void;
}

/** Plays a recording from a place on. The answer stops it; at its own end it has stopped by itself. */
export function playRecording(buffer: AudioBuffer, start: number, { onPosition, onEnd }: PlaybackListener): () => void {
  const context = new AudioContext();
  const source = context.createBufferSource();
  source.buffer = buffer;
  source.connect(context.destination);
  let frame = 0;
  const follow = () => {
    onPosition(Math.min(buffer.duration, start + context.currentTime));
    frame = requestAnimationFrame(follow);
  };
  const stop = () => {
    if (!source.onended) return;
    source.onended = null;
    cancelAnimationFrame(frame);
    void context.close();
  };
  source.onended = () => {
    stop();
    onEnd();
  };
  source.start(0, start);
  follow();
  return stop;
}
