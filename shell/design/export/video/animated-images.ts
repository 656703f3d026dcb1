/**
 * Makes the animated images of a page follow the video's clock: `orvaneShowImages` shows their frames at a time in
 * seconds. Background images, and images of other sites that cannot be read, keep their own timing. This function is
 * serialised into the board's page, so it must not reference anything else in this module.
 */
export async function controlAnimatedImages(): Promise<void> {
  async function controlImage(image: HTMLImageElement) {
    const response = await fetch(image.src);
    const type = response.headers.get("content-type") ?? "";
    const decoder = new ImageDecoder({ data: await response.arrayBuffer(), type });
    await Promise.all([decoder.completed, decoder.tracks.ready]);
    const frameCount = decoder.tracks.selectedTrack?.frameCount ?? 1;
    if (frameCount < 2) return undefined;

    /** The end time of each frame, in seconds. */
    const ends: number[] = [];
    for (let frameIndex = 0; frameIndex < frameCount; frameIndex++) {
      const { image: frame } = await decoder.decode({ frameIndex });
      ends.push((ends.at(-1) ?? 0) + (frame.duration ?? 0) / 1_000_000);
      frame.close();
    }
    let shown = -1;
    return async (seconds: number) => {
      const time = seconds % (ends.at(-1) || 1);
      const frameIndex = Math.max(
        0,
        ends.findIndex((end) => time < end),
      );
      if (frameIndex === shown) return;
      shown = frameIndex;
      const { image: frame } = await decoder.decode({ frameIndex });
      const canvas = new OffscreenCanvas(frame.displayWidth, frame.displayHeight);
      canvas.getContext("2d")?.drawImage(frame, 0, 0);
      frame.close();
      URL.revokeObjectURL(image.src);
      image.src = URL.createObjectURL(await canvas.convertToBlob());
      await image.decode();
    };
  }
  const images = await Promise.allSettled(Array.from(document.images, controlImage));
  const shows = images.flatMap((image) => (image.status === "fulfilled" ? (image.value ?? []) : []));
  Object.assign(globalThis, {
    orvaneShowImages: (seconds: number) => Promise.all(shows.map((show) => show(seconds))),
  });
}
