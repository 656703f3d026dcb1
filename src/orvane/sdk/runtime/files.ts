import { ignored } from "@shared/errors/ignored";
import { decodeBase64 } from "@shared/values/base64";
import { z } from "zod";
import { SdkApiError } from "../errors";
import { readJson, responseErrorText } from "./responses";
import { sandboxFetch } from "./sandbox-fetch";
import { absolutePath, isRoot, runtimePath, splitPath } from "./sandbox-paths";
import { type RuntimeFetch, type StoredFile, uploadWithRetry } from "./uploads";

const fileEntries = z.array(
  z
    .looseObject({
      name: z.string(),
      path: z.string(),
      absolute: z.string().optional().catch(undefined),
      type: z.enum(["file", "directory"]).catch("file"),
      ignored: z.boolean().catch(false),
      size: z.number().optional().catch(undefined),
      modified: z.number().optional().catch(undefined),
    })
    .transform((entry) => ({ ...entry, path: entry.absolute || `/workspace/${entry.path}` })),
);

/** The timeout for uploads and downloads, which suits large files. */
const TRANSFER_TIMEOUT_MS = 10 * 60_000;

const LEFTOVER = ignored("a leftover file does no harm, and the outcome is already known");

/** A file or folder in a listing; `path` is absolute. */
export type FileEntry = z.infer<typeof fileEntries>[number];

const fileContent = z.looseObject({
  /** The kind of content; "text" for text files. */
  type: z.string().optional().catch(undefined),
  content: z.string().catch(""),
  /** The encoding of `content`: "base64" for binary files. */
  encoding: z.string().optional().catch(undefined),
  mimeType: z.string().optional().catch(undefined),
});

export type FileContent = z.infer<typeof fileContent>;

const plainOrRecord = z.union([z.string(), z.object({ text: z.string() }).transform(({ text }) => text)]).catch("");

const textMatches = z.array(z.looseObject({ path: plainOrRecord, lines: plainOrRecord }));

export type TextMatch = z.infer<typeof textMatches>[number];

export interface WrittenFile {
  readonly path: string;
  readonly bytes: number;
}

/**
 * File operations on the sandbox whose runtime URL `findRuntime` returns. A sleeping sandbox rejects them; `onAsleep`
 * is then called so that the caller can wake it for a later attempt.
 */
export function sandboxFiles(findRuntime: () => Promise<string>, onAsleep: () => void) {
  const fetchRuntime: RuntimeFetch = async (path, request, options) => {
    const response = await sandboxFetch((await findRuntime()) + path, request, options);
    if (response.status === 502 || response.status === 503) onAsleep();
    return response;
  };
  const sendChange = async (method: string, path: string, body: object, title: string) =>
    readJson(
      await fetchRuntime(path, { method, headers: { "content-type": "application/json" }, body: JSON.stringify(body) }),
      title,
    );

  const files = {
    async list(path: string): Promise<FileEntry[]> {
      return fileEntries.parse(
        await readJson(await fetchRuntime(`/file${queryString({ path: runtimePath(path) || "." })}`)),
      );
    },

    async read(path: string): Promise<FileContent> {
      return fileContent.parse(
        await readJson(await fetchRuntime(`/file/content${queryString({ path: runtimePath(path) })}`)),
      );
    },

    /** Streams a file's bytes. Falls back to the JSON content route if the raw route fails. */
    async open(path: string, signal: AbortSignal | null = null): Promise<Response> {
      const address = `/file/raw${queryString({ path: runtimePath(path) })}`;
      try {
        return await requireRawFile(await fetchRuntime(address, { signal }, { timeoutMs: TRANSFER_TIMEOUT_MS }));
      } catch {
        signal?.throwIfAborted();
        return new Response(blobOf(await files.read(path)));
      }
    },

    readBlob: async (path: string): Promise<Blob> => (await files.open(path)).blob(),

    status: async (): Promise<unknown> => readJson(await fetchRuntime("/file/status")),

    findFiles: async (
      text: string,
      options: { readonly type?: string; readonly limit?: number } = {},
    ): Promise<unknown> => readJson(await fetchRuntime(`/find/file${queryString({ query: text, ...options })}`)),

    async findText(pattern: string): Promise<TextMatch[]> {
      return textMatches.parse(await readJson(await fetchRuntime(`/find${queryString({ pattern })}`)));
    },

    /** Uploads a file into a folder. `name` defaults to the file's own name. */
    upload(file: Blob, folder: string, name?: string): Promise<StoredFile[]> {
      const fileName = name ?? (file instanceof File ? file.name : undefined);
      const path = folder.trim();
      return uploadWithRetry(fetchRuntime, file.size, () => {
        const form = new FormData();
        if (path) form.set("path", path.startsWith("/") ? path : `/${path}`);
        if (fileName) form.set("filename", fileName);
        if (fileName) form.set("file", file, fileName);
        else form.set("file", file);
        return form;
      });
    },

    /** Writes a file through a temporary file and a rename, so that readers never see partial content. */
    async write(path: string, content: BlobPart): Promise<WrittenFile> {
      const target = absolutePath(path.trim()).replace(/\/+$/, "");
      const { folder, name } = splitPath(target);
      if (!name || isRoot(target)) {
        throw new SdkApiError(`writeFile needs a file path, got "${path}"`, { code: "INVALID_PATH" });
      }
      const bytes = content instanceof Blob ? content : new Blob([content]);
      await files.mkdir(folder || "/").catch(ignored("it usually exists, and the upload reports a missing folder"));
      const id = crypto.randomUUID();
      const [[stored], present] = await Promise.all([
        files.upload(bytes, folder || "/", `.${name}.zendrel-write-${id}`),
        typeOfEntry(folder || "/", target),
      ]);
      if (!stored) throw new SdkApiError(`Upload returned no file for ${target}`, { code: "UPLOAD_NO_RESULT" });
      const fresh = absolutePath(stored.path);
      if (present === "directory") {
        await files.remove(fresh).catch(LEFTOVER);
        throw new SdkApiError(`${target} is a folder`, { code: "INVALID_PATH" });
      }
      // Rename the old file only if there is one: browsers would log the 404 as an error.
      if (present === "none") await moveIntoPlace(target, fresh);
      else await replaceFile(target, fresh, `${target}.zendrel-write-backup-${id}`);
      return { path: target, bytes: stored.size ?? bytes.size };
    },

    /** Creates an empty file. */
    async create(path: string): Promise<StoredFile[]> {
      const { folder, name } = splitPath(path.trim());
      const written = await files.write(`${folder || "/workspace"}/${name || "untitled"}`, new Blob());
      return [{ path: written.path, size: written.bytes }];
    },

    async copy(source: string, destination: string): Promise<StoredFile[]> {
      const bytes = await files.readBlob(source);
      return uploadWithRetry(fetchRuntime, bytes.size, () => {
        const form = new FormData();
        form.set(destination, bytes, splitPath(destination).name || "file");
        return form;
      });
    },

    remove: (path: string) => sendChange("DELETE", "/file", { path }, "Delete failed"),
    mkdir: (path: string) => sendChange("POST", "/file/mkdir", { path }, "Mkdir failed"),
    rename: (from: string, to: string) => sendChange("POST", "/file/rename", { from, to }, "Rename failed"),
  };
  return files;

  /**
   * The type of an existing entry, or "none". `write` checks it, because replacing a folder as if it were a file would
   * delete its contents.
   */
  async function typeOfEntry(folder: string, path: string): Promise<FileEntry["type"] | "none" | "unknown"> {
    const entries = await files.list(folder).catch(ignored("the caller then keeps a backup"));
    if (!entries) return "unknown";
    return entries.find((entry) => entry.path === path)?.type ?? "none";
  }

  /** Moves the old file to `backup` and the new one into place. Restores the backup if that fails. */
  async function replaceFile(target: string, fresh: string, backup: string): Promise<void> {
    const hasBackup = await files.rename(target, backup).then(
      () => true,
      // After a network error the rename may still have happened.
      (error) => !(error instanceof SdkApiError),
    );
    try {
      await moveIntoPlace(target, fresh);
    } catch (error) {
      if (hasBackup)
        await files.rename(backup, target).catch(ignored("the original error is thrown, and the backup stays"));
      throw error;
    }
    if (hasBackup) await files.remove(backup).catch(LEFTOVER);
  }

  async function moveIntoPlace(target: string, fresh: string): Promise<void> {
    try {
      await files.rename(fresh, target);
    } catch (error) {
      await files.remove(fresh).catch(LEFTOVER);
      throw error;
    }
  }
}

function queryString(values: Readonly<Record<string, string | number | undefined>>): string {
  const given = Object.entries(values).flatMap(([name, value]) => (value === undefined ? [] : [[name, String(value)]]));
  return `?${new URLSearchParams(given)}`;
}

async function requireRawFile(response: Response): Promise<Response> {
  const { status } = response;
  if (!response.ok) throw new SdkApiError(await responseErrorText(response), { status, response });
  if (response.headers.get("content-type")?.includes("text/html")) {
    throw new SdkApiError("File could not be loaded (raw byte route unavailable)", { code: "INVALID_CONTENT_TYPE" });
  }
  return response;
}

function blobOf({ content, encoding, mimeType }: FileContent): Blob {
  if (encoding !== "base64" || !content) return new Blob([content], { type: mimeType ?? "text/plain;charset=utf-8" });
  return new Blob([decodeBase64(content)], { type: mimeType ?? "application/octet-stream" });
}
