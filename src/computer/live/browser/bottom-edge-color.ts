const MAX_SAMPLES = 64;

/** The average colour of an image's two bottom rows. Undefined if its pixels cannot be read. */
export function bottomEdgeColor(image: HTMLImageElement): string | undefined {
  const width = Math.min(MAX_SAMPLES, image.naturalWidth);
  const context = Object.assign(document.createElement("canvas"), { width, height: 1 }).getContext("2d");
  if (!width || !context) return undefined;
  try {
    context.drawImage(image, 0, Math.max(0, image.naturalHeight - 2), image.naturalWidth, 2, 0, 0, width, 1);
    const { data } = context.getImageData(0, 0, width, 1);
    const average = (channel: number) =>
      Math.round(data.reduce((sum, value, index) => (index % 4 === channel ? sum + value : sum), 0) / width);
    return `rgb(${[0, 1, 2].map(average).join(", ")})`;
  } catch {
    return undefined;
  }
}
