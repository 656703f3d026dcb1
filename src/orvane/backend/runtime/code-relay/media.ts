import type { IdePairing } from "@shared/code-remote/pairing-link";
import { IDE_MEDIA_MAX_CHUNKS, ideChunkSchema, ideMediaHeaderSchema } from "@shared/code-remote/records";
import { mediaChunkFile, mediaFile } from "@shared/code-remote/remote-folder";
import { decodeBase64, encodeBase64 } from "@shared/values/base64";
import { HttpError } from "../../router/responses";
import { readIdeRecord, readSealedIdeFile } from "./remote-files";

interface Media {
  readonly mime: string;
  readonly name: string;
  /** The file's content in base64. */
  readonly data: string;
}

const IDE_MEDIA_CACHE_MAX = 40;

/** Media files by id, oldest first. A media file never changes. */
const cache = new Map<string, Media>();

/** Loads a media file from the paired computer. Resolves to undefined if it is too large for the phone. */
export async function loadMedia(pairing: IdePairing, id: string): Promise<Media | undefined> {
  const known = cache.get(id);
  if (known) return known;
  const { chunks, bytes, mime, name = "file" } = await readIdeRecord(pairing, mediaFile(id), ideMediaHeaderSchema);
  if (!Number.isInteger(chunks) || chunks < 1 || chunks > IDE_MEDIA_MAX_CHUNKS) return undefined;
  const pieces: string[] = [];
  for (let chunk = 0; chunk < chunks; chunk++) {
    const piece = ideChunkSchema.safeParse(await readSealedIdeFile(pairing, mediaChunkFile(id, chunk)));
    if (!piece.success) throw new HttpError("A part of this file is broken", 502);
    pieces.push(piece.data.data);
  }
  const media = { mime, name, data: joinBase64(pieces, bytes) };
  cache.set(id, media);
  const [oldest] = cache.keys();
  if (cache.size > IDE_MEDIA_CACHE_MAX && oldest !== undefined) cache.delete(oldest);
  return media;
}

function joinBase64(pieces: readonly string[], size: number): string {
  const decoded = pieces.map(decodeBase64);
  if (decoded.reduce((sum, { length }) => sum + length, 0) !== size)
    throw new HttpError("This file is incomplete", 502);
  const [only] = pieces;
  if (pieces.length === 1 && only !== undefined) return only;
  const whole = new Uint8Array(size);
  let offset = 0;
  for (const piece of decoded) {
    whole.set(piece, offset);
    offset += piece.length;
  }
  return encodeBase64(whole);
}
