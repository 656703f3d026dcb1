import { reasonOf } from "@shared/errors/reason";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { MAX_WORKSPACE_UPLOAD, UPLOAD_TOO_LARGE } from "@/lib/workspace/workspace";
import { type WorkspaceOwner, workspaceUrl } from "@/lib/workspace/workspace-file";
import { lastPathSegment } from "./workspace-paths";

export interface UploadFailure {
  readonly name: string;
  readonly error: string;
}

export interface WorkspaceUploadResult {
  /** The stored paths, in upload order. */
  readonly uploaded: readonly string[];
  readonly failed: readonly UploadFailure[];
}

/** Uploads files into a folder, one after another. Never throws. */
export async function uploadWorkspaceFile(
  owner: WorkspaceOwner,
  dir: string,
  files: readonly File[],
): Promise<WorkspaceUploadResult> {
  const uploaded: string[] = [];
  const failed: UploadFailure[] = [];
  let mayWake = true;
  for (const file of files) {
    try {
      if (file.size > MAX_WORKSPACE_UPLOAD) throw new Error(UPLOAD_TOO_LARGE);
      const sending = postFile(owner, dir, file, mayWake);
      mayWake = false; // Only the first file may wake the computer: the user may stop it during the upload.
      uploaded.push(await sending);
    } catch (error) {
      failed.push({ name: file.name, error: reasonOf(error) });
    }
  }
  return { uploaded, failed };
}

/** Names each file that failed, because the user has to upload those again. */
export function uploadResultText({ uploaded, failed }: WorkspaceUploadResult): string {
  if (failed.length === 0)
    return `Uploaded ${uploaded.length === 1 ? lastPathSegment(uploaded[0] ?? "") : `${uploaded.length} files`}`;
  const filesWith = (error: string) => failed.flatMap((failure) => (failure.error === error ? failure.name : []));
  const errors = [...new Set(failed.map(({ error }) => error))];
  const problem = `upload ${errors.map((error) => `${filesWith(error).join(", ")}: ${error}`).join("; ")}`;
  return uploaded.length > 0 ? `Uploaded ${uploaded.length}, couldn't ${problem}` : `Couldn't ${problem}`;
}

async function postFile(owner: WorkspaceOwner, dir: string, file: File, mayWake: boolean): Promise<string> {
  const url = workspaceUrl(owner, "/upload", { dir, name: file.name, ...(!mayWake && { wake: "0" }) });
  const headers = { "content-type": file.type || "application/octet-stream" };
  const { path } = await fetchLocalApi<{ path?: string }>(url, { method: "POST", headers, body: file });
  return path ?? `${dir}/${file.name}`;
}
