import { reasonOf } from "@shared/errors/reason";
import { parseTeamFile, type TeamFileSummary } from "./team-file";

/**
 * The worker's response. Files are checked in a worker because a large backup takes seconds, which would freeze the
 * page.
 */
export type WorkerResponse = { readonly summary: TeamFileSummary } | { readonly error: string };

globalThis.onmessage = async ({ data: file }: MessageEvent<File>) => {
  const response = await readFile(file).then(
    (summary): WorkerResponse => ({ summary }),
    (error: unknown): WorkerResponse => ({ error: reasonOf(error) }),
  );
  globalThis.postMessage(response);
};

async function readFile(file: File): Promise<TeamFileSummary> {
  const text = await file.text();
  const summary = parseTeamFile(/\.md$/i.test(file.name) ? text : parseJson(text));
  if (summary.kind !== "backup") return summary;
  // The import rejects backups by their format, so a backup's conversations need not be copied to the page.
  const { format, version, name } = summary.manifest;
  return { ...summary, manifest: { format, version, name } };
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error("That backup or team file is not valid JSON.");
  }
}
