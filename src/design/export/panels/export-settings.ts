import type { PictureExport } from "@shared/bridge/design";
import { z } from "zod";
import { readStored, writeStored } from "@/lib/storage/stored";
import { createStoredChoice } from "@/lib/storage/stored-choice";
import { CODE_FORMATS, type CodeFormat } from "../code-formats";

export interface PictureSettings {
  readonly format: PictureExport["format"];
  /** The scale of a PNG, in pixels per CSS pixel. */
  readonly scale: 1 | 2 | 3;
}

const PICTURE_KEY = "orvane.design.export.v1";
const DEFAULT_PICTURE: PictureSettings = { format: "png", scale: 2 };

const pictureSettings = z.object({
  format: z.enum(["png", "svg", "pdf"]),
  scale: z.union([z.literal(1), z.literal(2), z.literal(3)]).catch(DEFAULT_PICTURE.scale),
});

export function readPictureSettings(): PictureSettings {
  return readStored(PICTURE_KEY, pictureSettings, DEFAULT_PICTURE);
}

export function storePictureSettings(settings: PictureSettings): void {
  writeStored(PICTURE_KEY, settings);
}

/** The lengths of a recording that the shell supports, in seconds. */
export const VIDEO_SECONDS = ["3", "5", "10"] as const;
export const rememberedVideoLength = createStoredChoice<(typeof VIDEO_SECONDS)[number]>("orvane.design.video.v1", [
  "5",
  "3",
  "10",
]);

const formatIds: readonly CodeFormat[] = CODE_FORMATS.map(({ id }) => id);

/** The format in which the user last copied code. */
export const rememberedCodeFormat = createStoredChoice<CodeFormat>("orvane.design.code-format.v1", [
  "react",
  ...formatIds,
]);
