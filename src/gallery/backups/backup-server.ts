import { z } from "zod";
import type { BackupSummary } from "@/backups/backup-records";
import { Observable } from "@/lib/observable/observable";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPost } from "@/orvane/backend/router/router";
import type { ScriptedState } from "../server/scripted-state";

const STAGED_KEY = "gallery.staged-restore";
const IV_BYTES = 12;

interface Backup {
  readonly summary: BackupSummary;
  /** The drafts and preferences of the browser that created the backup. */
  readonly clientState: unknown;
}

const stagedSchema = z.object({ id: z.string(), clientState: z.unknown() });

/**
 * Simulates a server that backs up its workspace. The files contain no bots, but they are really encrypted, so a
 * downloaded file can be opened with its password, even after a reload. Reloading the page simulates a restart of the
 * server, which completes a prepared restore.
 */
export class BackupServer {
  readonly settings = new Observable({ isBusy: false });
  readonly #restored = readStagedRestore();
  readonly #exports = new Map<string, Blob>();
  readonly #uploads = new Map<string, Blob>();
  readonly #validated = new Map<string, Backup>();
  #isStaged = false;

  registerRoutes(state: ScriptedState): void {
    registerGet("/api/workspace-backup/status", () =>
      jsonResponse({
        available: true,
        busy: this.settings.get().isBusy,
        pendingRestore: this.#isStaged,
        lastRestoreId: this.#restored?.id,
      }),
    );
    registerPost("/api/workspace-backup/export", async ({ body }) => {
      const { password, clientState } = await body();
      const id = crypto.randomUUID();
      this.#exports.set(id, await encrypt({ summary: summaryOf(state), clientState }, String(password)));
      const filename = `workspace-${new Date().toISOString().slice(0, 10)}.vymbackup`;
      return jsonResponse({ id, filename });
    });
    registerGet("/api/workspace-backup/download/:id", ({ params }) => {
      return new Response(requireFrom(this.#exports, params.id));
    });
    registerPost("/api/workspace-backup/upload", async ({ request }) => {
      const id = crypto.randomUUID();
      this.#uploads.set(id, await request.blob());
      return jsonResponse({ id });
    });
    registerPost("/api/workspace-backup/preview", async ({ body }) => {
      const { id, password } = await body();
      const backup = await decrypt(requireFrom(this.#uploads, id), String(password));
      const validatedId = crypto.randomUUID();
      this.#validated.set(validatedId, backup);
      return jsonResponse({ id: validatedId, summary: backup.summary });
    });
    registerPost("/api/workspace-backup/restore", async ({ body }) => {
      const { id, confirmation } = await body();
      const { clientState } = requireFrom(this.#validated, id);
      if (confirmation !== "REPLACE") throw new HttpError("The replacement was not confirmed.");
      sessionStorage.setItem(STAGED_KEY, JSON.stringify({ id, clientState }));
      this.#isStaged = true;
      return jsonResponse({ ok: true });
    });
    registerPost("/api/workspace-backup/client-state", async ({ body }) => {
      const { restoreId } = await body();
      if (restoreId !== this.#restored?.id) throw new HttpError("There is no such restore.", 404);
      return jsonResponse({ clientState: this.#restored?.clientState });
    });
  }

  /** Deletes uploaded and verified files, as a server does after some time. */
  dropUploads(): void {
    this.#uploads.clear();
    this.#validated.clear();
  }
}

function readStagedRestore(): z.infer<typeof stagedSchema> | undefined {
  const staged = stagedSchema.safeParse(JSON.parse(sessionStorage.getItem(STAGED_KEY) ?? "null"));
  return staged.data;
}

function requireFrom<Value>(known: ReadonlyMap<string, Value>, id: unknown): Value {
  const value = known.get(String(id));
  if (value === undefined) throw new HttpError("The server no longer has this backup. Choose the file again.", 404);
  return value;
}

function summaryOf({ bots, config }: ScriptedState): BackupSummary {
  const threads = bots.flatMap(({ tasks }) => tasks);
  return {
    createdAt: new Date().toISOString(),
    appVersion: "0.9.0",
    bots: bots.length,
    groups: 1,
    threads: threads.length,
    messages: 1284,
    files: 312,
    bytes: 48_210_944,
    warnings: ["Two files changed while the backup was written."],
    exclusions: [`Credentials of ${config.profile?.name ?? "this account"}`, "Disks of remote virtual computers"],
  };
}

async function deriveKey(password: string): Promise<CryptoKey> {
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(password));
  return crypto.subtle.importKey("raw", digest, "AES-GCM", false, ["encrypt", "decrypt"]);
}

async function encrypt(backup: Backup, password: string): Promise<Blob> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES));
  const content = new TextEncoder().encode(JSON.stringify(backup));
  return new Blob([iv, await crypto.subtle.encrypt({ name: "AES-GCM", iv }, await deriveKey(password), content)]);
}

async function decrypt(file: Blob, password: string): Promise<Backup> {
  const iv = await file.slice(0, IV_BYTES).arrayBuffer();
  const content = await file.slice(IV_BYTES).arrayBuffer();
  try {
    const text = await crypto.subtle.decrypt({ name: "AES-GCM", iv }, await deriveKey(password), content);
    return JSON.parse(new TextDecoder().decode(text));
  } catch {
    throw new HttpError("The password is wrong, or this file is not a backup.");
  }
}
