import { z } from "zod";
import { snapshotBrowserState } from "@/lib/backups/browser-state";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { REPLACE_WORD, type ValidatedBackup, validatedBackupSchema } from "../backup-records";

export const BACKUP_STATUS_PATH = "/api/workspace-backup/status";

const statusSchema = z.object({ busy: z.boolean().optional(), pendingRestore: z.boolean().optional() });

export type BackupStatus = z.infer<typeof statusSchema>;

/** Undefined if there is no answer, or one that is not a status. */
export function readBackupStatus(answer: unknown): BackupStatus | undefined {
  return statusSchema.safeParse(answer).data;
}

/** An exported backup that the server keeps for downloading. */
export interface ExportedBackup {
  readonly path: string;
  readonly filename: string;
}

const exportSchema = z.object({ id: z.string().min(1), filename: z.string() });

/** Includes this browser's drafts and preferences. */
export async function exportBackup(password: string): Promise<ExportedBackup> {
  const answer = await post("export", { password, clientState: snapshotBrowserState() });
  const { id, filename } = parseAnswer(exportSchema, answer);
  return { path: `/api/workspace-backup/download/${encodeURIComponent(id)}`, filename };
}

/** Returns the upload's id. The browser reads the file from disk as it sends it. */
export async function uploadBackup(file: File): Promise<string> {
  const headers = { "content-type": "application/octet-stream" };
  const answer = await fetchLocalApi("/api/workspace-backup/upload", { method: "POST", headers, body: file });
  return parseAnswer(z.object({ id: z.string().min(1) }), answer).id;
}

export async function validateBackup(uploadId: string, password: string): Promise<ValidatedBackup> {
  return parseAnswer(validatedBackupSchema, await post("preview", { id: uploadId, password }));
}

/** Stages the replacement, which the server finishes when it starts again. */
export async function replaceWorkspace(backupId: string): Promise<void> {
  await post("restore", { id: backupId, confirmation: REPLACE_WORD });
}

function post(action: string, json: object): Promise<unknown> {
  return fetchLocalApi(`/api/workspace-backup/${action}`, { method: "POST", json });
}

function parseAnswer<Answer>(schema: z.ZodType<Answer>, answer: unknown): Answer {
  const parsed = schema.safeParse(answer);
  if (!parsed.success) throw new Error("The server sent an answer that this page cannot read. Try again.");
  return parsed.data;
}
