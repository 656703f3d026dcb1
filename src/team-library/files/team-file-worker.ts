import { reasonOf } from "@shared/errors/reason";
import { parseJson } from "@shared/values/parse-json";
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
  const isRecipe = /\.md$/i.test(file.name);
  const summary = parseTeamFile(isRecipe ? text : parseJson(text, "That backup or team file is not valid JSON."));
  if (summary.kind !== "backup") return summary;
  // The import rejects backups by their format, so a backup's conversations need not be copied to the page.
  const { format, version, name } = summary.manifest;
  return { ...summary, manifest: { format, version, name } };
}
