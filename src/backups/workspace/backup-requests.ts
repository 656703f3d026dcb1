import { z } from "zod";
import { snapshotBrowserState } from "@/lib/backups/browser-state";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { REPLACE_WORD, type ValidatedBackup, validatedBackupSchema } from "../backup-records";

export const BACKUP_STATUS_PATH = "/api/workspace-backup/status";

const statusSchema = z.object({ busy: z.boolean().optional(), pendingRestore: z.boolean().optional() });

export type BackupStatus = z.infer<typeof statusSchema>;

/** Parses a response. Returns undefined if it is missing or is not a status. */
export function readBackupStatus(response: unknown): BackupStatus | undefined {
  return statusSchema.safeParse(response).data;
}

/** An exported backup that the server keeps for downloading. */
export interface ExportedBackup {
  readonly path: string;
  readonly filename: string;
}

const exportSchema = z.object({ id: z.string().min(1), filename: z.string() });

/** Exports the workspace, including this browser's drafts and preferences. */
export async function exportBackup(password: string): Promise<ExportedBackup> {
  const response = await postBackupRequest("export", { password, clientState: snapshotBrowserState() });
  const { id, filename } = parseResponse(exportSchema, response);
  return { path: `/api/workspace-backup/download/${encodeURIComponent(id)}`, filename };
}

/** Returns the upload's id. The browser reads the file from disk as it sends it. */
export async function uploadBackup(file: File): Promise<string> {
  const headers = { "content-type": "application/octet-stream" };
  const response = await fetchLocalApi("/api/workspace-backup/upload", { method: "POST", headers, body: file });
  return parseResponse(z.object({ id: z.string().min(1) }), response).id;
}

export async function validateBackup(uploadId: string, password: string): Promise<ValidatedBackup> {
  return parseResponse(validatedBackupSchema, await postBackupRequest("preview", { id: uploadId, password }));
}

/** Stages the replacement, which the server completes when it restarts. */
export async function replaceWorkspace(backupId: string): Promise<void> {
  await postBackupRequest("restore", { id: backupId, confirmation: REPLACE_WORD });
}

function postBackupRequest(action: string, json: object): Promise<unknown> {
  return fetchLocalApi(`/api/workspace-backup/${action}`, { method: "POST", json });
}

function parseResponse<Result>(schema: z.ZodType<Result>, response: unknown): Result {
  const parsed = schema.safeParse(response);
  if (!parsed.success) throw new Error("The server sent an answer that this page cannot read. Try again.");
  return parsed.data;
}
