import { base64DecodedLength, decodeBase64, encodeBase64 } from "@shared/values/base64";
import { translate } from "@/lib/language/translate";
import type { EngineIcon } from "@/lib/records/engine-instance";
import { type ImageSize, sniffImageSize } from "./sniff-image-size";

export const PROVIDER_ICON_TYPES: readonly string[] = ["image/png", "image/jpeg", "image/webp"];
export const PROVIDER_ICON_MAX_BYTES = 128 * 1024;
/** The maximum width and height. */
const PROVIDER_ICON_MAX_PIXELS = 1024;

/** The labels of the preset icons, in the order of the picker. `PRESET_MARKS` has their pictures. */
export const PROVIDER_ICON_LABELS: ReadonlyMap<string, string> = new Map([
  ["openai", "OpenAI"],
  ["anthropic", "Anthropic"],
  ["google", "Google Gemini"],
  ["azure", "Microsoft Azure"],
  ["aws", "Amazon Bedrock (AWS)"],
  ["xai", "xAI"],
  ["deepseek", "DeepSeek"],
  ["meta", "Meta"],
  ["mistral", "Mistral AI"],
  ["qwen", "Qwen"],
  ["moonshot", "Moonshot AI"],
  ["cohere", "Cohere"],
  ["openrouter", "OpenRouter"],
]);

export const PROVIDER_ICON_PRESETS: readonly string[] = [...PROVIDER_ICON_LABELS.keys()];

const DATA_URL = /^data:(image\/(?:png|jpeg|webp));base64,([A-Za-z0-9+/]+={0,2})$/;

/** Returns null for an acceptable icon, otherwise the reason for rejecting it, in English. */
export function validateProviderIcon(icon: EngineIcon): string | null {
  if (icon.kind === "preset") {
    return PROVIDER_ICON_LABELS.has(icon.preset) ? null : "Choose a supported provider icon.";
  }
  const [, type = "", base64 = ""] = DATA_URL.exec(icon.dataUrl) ?? [];
  if (!base64) return "Upload a PNG, JPEG, or WebP image.";
  const length = base64DecodedLength(base64);
  if (length > PROVIDER_ICON_MAX_BYTES) return "Provider icons must be 128 KB or smaller.";
  const bytes = bytesOf(base64);
  if (bytes?.length !== length) return "The uploaded image is not valid base64.";
  const size = sniffImageSize(bytes, type);
  if (!size) return "The uploaded image is incomplete or does not match its file type.";
  return isAllowedSize(size) ? null : "Provider icons must be at most 1024 × 1024 pixels.";
}

/** Reads an uploaded picture. Rejects with a user-facing message if it is not acceptable as an icon. */
export async function readProviderIconFile(file: File, decode = decodeImageSize): Promise<EngineIcon> {
  const dimension = PROVIDER_ICON_MAX_PIXELS;
  if (!PROVIDER_ICON_TYPES.includes(file.type)) throw new Error(translate("engines.icon.formatError"));
  if (file.size > PROVIDER_ICON_MAX_BYTES) throw new Error(translate("engines.icon.sizeError"));
  const base64 = encodeBase64(new Uint8Array(await file.arrayBuffer()));
  const icon = { kind: "custom", dataUrl: `data:${file.type};base64,${base64}` } as const;
  if (validateProviderIcon(icon)) throw new Error(translate("engines.icon.invalidError", { dimension }));
  if (!isAllowedSize(await decode(icon.dataUrl))) {
    throw new Error(translate("engines.icon.dimensionError", { dimension }));
  }
  return icon;
}

/** Decodes an image with the browser, which may detect errors that the header does not show. */
async function decodeImageSize(dataUrl: string): Promise<ImageSize> {
  const image = new Image();
  image.src = dataUrl;
  await image.decode().catch(() => {
    throw new Error(translate("engines.icon.decodeError"));
  });
  return { width: image.naturalWidth, height: image.naturalHeight };
}

function isAllowedSize({ width, height }: ImageSize): boolean {
  return [width, height].every((side) => side >= 1 && side <= PROVIDER_ICON_MAX_PIXELS);
}

/** Undefined if the text is not base64. */
function bytesOf(base64: string): Uint8Array | undefined {
  try {
    return decodeBase64(base64);
  } catch {
    return undefined;
  }
}
