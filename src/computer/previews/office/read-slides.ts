import { encodeBase64 } from "@shared/values/base64";
import { checkSvg } from "@/lib/images/check-svg";
import {
  type Excerpt,
  elementsByLocalName,
  firstByLocalName,
  numberedParts,
  type OfficePackage,
  parseLevel,
  prefixedAttribute,
  readOfficeXml,
  readOfficeZip,
  readRelationships,
  relationshipIdOf,
  textOf,
} from "./office-package";

const MAX_SLIDES = 40;
const PRESENTATION = "ppt/presentation.xml";

interface SlideLine {
  readonly text: string;
  readonly level: number;
}

export interface PreviewSlide {
  readonly title: string;
  readonly lines: readonly SlideLine[];
  /** The first image on the slide. */
  readonly image: { readonly bytes: Uint8Array<ArrayBuffer>; readonly type: string } | undefined;
}

export async function readPptxPreview(bytes: Uint8Array): Promise<Excerpt<PreviewSlide>> {
  const parts = readOfficeZip(bytes);
  const listed = await listSlides(parts);
  const slides: PreviewSlide[] = [];
  for (const part of listed.slice(0, MAX_SLIDES)) {
    const xml = await readOfficeXml(parts, part);
    if (xml) slides.push({ ...readSlideText(xml), image: await readPicture(parts, part, xml) });
  }
  return { items: slides, isPartial: listed.length > MAX_SLIDES };
}

async function listSlides(parts: OfficePackage): Promise<string[]> {
  const targets = await readRelationships(parts, PRESENTATION);
  const entries = elementsByLocalName(await readOfficeXml(parts, PRESENTATION), "sldId");
  const listed = entries.flatMap((entry) => targets.get(relationshipIdOf(entry)) ?? []);
  return listed.length > 0 ? listed : numberedParts(parts, /^ppt\/slides\/slide\d+\.xml$/);
}

function readSlideText(slide: Document): Pick<PreviewSlide, "title" | "lines"> {
  const shapes = elementsByLocalName(slide, "sp").map((shape) => ({
    placeholder: firstByLocalName(shape, "ph")?.getAttribute("type"),
    lines: readLines(shape),
  }));
  const titleShape = shapes.find(
    ({ placeholder, lines }) => (placeholder === "title" || placeholder === "ctrTitle") && lines.length > 0,
  );
  const tableRows = elementsByLocalName(slide, "tr").map((row) => ({
    text: elementsByLocalName(row, "tc").map(textOf).join(" · "),
    level: 0,
  }));
  const lines = [...shapes.flatMap((shape) => (shape === titleShape ? [] : shape.lines)), ...tableRows];
  if (titleShape) return { title: titleShape.lines.map(({ text }) => text).join(" "), lines };
  return { title: lines[0]?.text ?? "", lines: lines.slice(1) };
}

function readLines(shape: Element): SlideLine[] {
  return elementsByLocalName(shape, "p")
    .map((line) => ({ text: textOf(line), level: parseLevel(firstByLocalName(line, "pPr")?.getAttribute("lvl")) }))
    .filter(({ text }) => text.trim() !== "");
}

async function readPicture(parts: OfficePackage, part: string, slide: Document): Promise<PreviewSlide["image"]> {
  const id = prefixedAttribute(firstByLocalName(slide, "blip"), "embed");
  const target = id && (await readRelationships(parts, part)).get(id);
  if (!target) return undefined;
  const bytes = await parts.get(target)?.();
  const type = pictureType(target);
  if (bytes && type === "image/svg+xml") await checkSvg(`data:${type};base64,${encodeBase64(bytes)}`);
  return bytes && { bytes, type };
}

/**
 * The media type of a slide's image. Browsers detect the real format of raster images, so JPEG is used for all of them.
 */
function pictureType(name: string): string {
  if (/\.png$/i.test(name)) return "image/png";
  return /\.svg$/i.test(name) ? "image/svg+xml" : "image/jpeg";
}
