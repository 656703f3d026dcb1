/** An encoded frame, with its data in base64. */
interface EncodedFrame {
  readonly data: string;
  readonly isKeyFrame: boolean;
}

export interface EncodedVideo {
  readonly codec: "vp9" | "vp8";
  readonly frames: readonly EncodedFrame[];
}

interface EncoderSettings {
  readonly width: number;
  readonly height: number;
  readonly framesPerSecond: number;
}

/**
 * Returns a script that makes a page encode pictures as a video. The function `orvaneFrame` then accepts the next
 * picture as a JPEG in base64, and `orvaneFinish` returns the `EncodedVideo`.
 */
export function encoderScript(settings: EncoderSettings): string {
  return `(${runEncoder})(${JSON.stringify(settings)})`;
}

/** Serialised into the page, so it must not reference anything else in this module. */
function runEncoder({ width, height, framesPerSecond }: EncoderSettings): void {
  const CODECS = { vp9: "vp09.00.40.08", vp8: "vp8" } as const;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d");
  const chunks: EncodedVideoChunk[] = [];
  let failure: Error | undefined;
  let codec: EncodedVideo["codec"] = "vp9";
  let count = 0;
  const encoder = new VideoEncoder({
    output: (chunk) => chunks.push(chunk),
    error: (error) => {
      failure = error;
    },
  });
  const settingsFor = (name: EncodedVideo["codec"]) => {
    const quality = { bitrate: 8_000_000, framerate: framesPerSecond };
    return { codec: CODECS[name], width, height, ...quality };
  };
  const configured = VideoEncoder.isConfigSupported(settingsFor("vp9")).then(({ supported }) => {
    if (!supported) codec = "vp8";
    encoder.configure(settingsFor(codec));
  });
  const toBase64 = (chunk: EncodedVideoChunk) => {
    const bytes = new Uint8Array(chunk.byteLength);
    chunk.copyTo(bytes);
    return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(""));
  };

  Object.assign(globalThis, {
    async orvaneFrame(jpeg: string): Promise<void> {
      await configured;
      if (failure) throw failure;
      const response = await fetch(`data:image/jpeg;base64,${jpeg}`);
      const picture = await createImageBitmap(await response.blob());
      context?.drawImage(picture, 0, 0, width, height);
      picture.close();
      const frame = new VideoFrame(canvas, { timestamp: Math.round((count * 1_000_000) / framesPerSecond) });
      // Players can only seek to key frames.
      encoder.encode(frame, { keyFrame: count % framesPerSecond === 0 });
      frame.close();
      count++;
    },
    async orvaneFinish(): Promise<EncodedVideo> {
      await encoder.flush();
      if (failure) throw failure;
      return { codec, frames: chunks.map((chunk) => ({ data: toBase64(chunk), isKeyFrame: chunk.type === "key" })) };
    },
  });
}
