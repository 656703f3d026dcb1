import { basename } from "node:path";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { readBytes } from "../design-files";
import type { WebRequest } from "./web-request";

const MAX_UPLOAD_BYTES = 15 * 1024 * 1024;
const TIMEOUT_MS = 120_000;

const responseSchema = z.object({ publicURL: z.unknown(), url: z.unknown() }).partial();

/** Uploads a file to an image hosting service and returns its https URL. */
export async function uploadPicture(file: string, service: string, request: WebRequest): Promise<string> {
  const bytes = await readBytes(file, MAX_UPLOAD_BYTES, "That image is over 15 MB");
  if (!bytes) throw new Error(`${basename(file)} no longer exists`);
  const form = new FormData();
  form.set("file", new Blob([new Uint8Array(bytes)]), basename(file));
  const response = await request(service, { method: "POST", body: form, signal: AbortSignal.timeout(TIMEOUT_MS) });
  const text = await response.text();
  if (!response.ok) throw new Error(`The upload failed (${response.status})`);
  const uploaded = responseSchema.safeParse(tryParseJson(text)).data;
  const link = uploaded?.publicURL ?? uploaded?.url;
  if (typeof link !== "string" || !/^https:/i.test(link)) throw new Error("The upload gave no link");
  return link;
}
