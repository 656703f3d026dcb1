import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { ApiError, fetchLocalApi, responseErrorText } from "@/lib/local-api/local-api";
import type { MemoryDocument, MemoryOverview } from "@/lib/records/memory";
import { botPath } from "../bot-api";

// In this folder, a file's `path` is relative to the memory folder. The routes accept that, and respond with absolute
// paths.

export const MEMORY_FILE_NAME = "MEMORY.md";

/** The newer version of a file that a save would have overwritten. */
export const conflictShape = z.object({ current: z.string(), currentHash: z.string() });
export type MemoryConflict = Readonly<z.infer<typeof conflictShape>>;

export type SaveResult =
  | { readonly ok: true; readonly hash: string; readonly overview: MemoryOverview }
  | { readonly ok: false; readonly conflict: MemoryConflict };

export function relativeMemoryPath({ workspacePath }: MemoryOverview, path: string): string {
  return path.startsWith(`${workspacePath}/`) ? path.slice(workspacePath.length + 1) : path;
}

export function isDailyLog(path: string): boolean {
  return path.startsWith("log/");
}

/** The file name for a typed topic name; undefined if nothing usable is left of it. */
export function memoryTopicFileName(typed: string): string | undefined {
  const stem = typed
    .trim()
    .normalize()
    .replace(/\.md$/i, "")
    .replace(/[^\p{L}\p{M}\p{N}\p{Join_Control}_ .-]+/gu, "-")
    .replace(/^[^\p{L}\p{N}_]+/u, "")
    .trim();
  return stem ? `${stem}.md` : undefined;
}

export function fetchBotMemory(botId: string): Promise<MemoryOverview> {
  return fetchLocalApi(botPath(botId, "memory"));
}

export function fetchMemoryFile(botId: string, path: string): Promise<MemoryDocument> {
  return fetchLocalApi(fileRoute(botId, path));
}

export function deleteMemoryFile(botId: string, path: string): Promise<{ readonly overview: MemoryOverview }> {
  return fetchLocalApi(fileRoute(botId, path), { method: "DELETE" });
}

/** Uses `fetch` directly, because a conflict's body is needed and `fetchLocalApi` keeps only an error's text. */
export async function saveMemoryFile(
  botId: string,
  path: string,
  text: string,
  expectedHash: string,
): Promise<SaveResult> {
  const response = await fetch(botPath(botId, "memory/file"), {
    method: "PUT",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ path, text, expectedHash }),
  });
  if (response.ok) return { ...(await response.json()), ok: true };
  const body: unknown = await response.clone().json().catch(ignored("the HTTP status is sufficient"));
  const { data: conflict } = conflictShape.safeParse(body);
  if (response.status === 409 && conflict) return { ok: false, conflict };
  throw new ApiError(
    (await responseErrorText(response)) ?? `${response.status} ${response.statusText}`,
    response.status,
  );
}

function fileRoute(botId: string, path: string): string {
  return botPath(botId, `memory/file?path=${encodeURIComponent(path)}`);
}
