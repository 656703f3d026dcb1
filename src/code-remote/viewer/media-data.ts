import { decodeBase64 } from "@shared/values/base64";
import type { IdeMediaFile } from "../relay";

export function mediaDataUrl({ mime, data }: Pick<IdeMediaFile, "mime" | "data">): string {
  return `data:${mime};base64,${data}`;
}

export function base64ToText(data: string): string {
  return new TextDecoder().decode(decodeBase64(data));
}
