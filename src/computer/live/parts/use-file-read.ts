import { ignored } from "@shared/errors/ignored";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { canShowInFolder } from "@/lib/links/local-path";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { readWorkspaceFile, type WorkspaceFile, type WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { BYTES_TYPE, fileBytes, withText } from "../../files/file-bytes";
import { useObjectUrl } from "../../previews/use-object-url";

/** The content of a file. A text file has `text`; a binary one has `bytes` and a `url`. */
export interface FileRead {
  readonly path?: string;
  readonly text?: string;
  readonly url?: string;
  readonly mime?: string;
  readonly bytes?: Uint8Array<ArrayBuffer>;
  readonly unavailable: boolean;
}

interface ReadOptions {
  readonly enabled?: boolean;
  readonly reloadKey?: string;
  /** Whether the user requested this file. Only then may the first attempt wake a stopped computer. */
  readonly mayWake?: boolean;
  /** Whether the bot is working. The file is read again after the turn, because any command can have changed it. */
  readonly busy?: boolean;
}

const EMPTY_READ: FileRead = { unavailable: false };
const ATTEMPTS = 5;
const RETRY_STEP_MS = 1500;
const WINDOWS_PATH = /^(?:[a-z]:[\\/]|\\\\)/i;

/** Reads a workspace file for a window. Retries while the computer is waking. */
export function useFileRead(owner: WorkspaceOwner, path: string | undefined, options: ReadOptions = {}): FileRead {
  const { botId, threadId } = owner;
  const { enabled = true, reloadKey, mayWake = false, busy = false } = options;
  /** The last file that was read; without content if it is unavailable. */
  const [file, setFile] = useState<WorkspaceFile>();
  const read = useMemo(() => (file ? fileReadOf(file) : EMPTY_READ), [file]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `reloadKey` only triggers a new read
  useEffect(() => {
    if (!path || !enabled) return undefined;
    if (WINDOWS_PATH.test(path)) return setFile({ path });
    const lifetime = new AbortController();
    const { signal } = lifetime;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tryRead = async (number: number) => {
      try {
        const stored = await readWorkspaceFile({ botId, threadId }, path, { mayWake: mayWake && number === 1 });
        if (!signal.aborted) setFile({ ...stored, path });
      } catch {
        if (signal.aborted) return;
        // A file with such a path is usually on the user's own computer, so another attempt would not find it either.
        const mayRetry = number < ATTEMPTS && !canShowInFolder(path);
        if (mayRetry) timer = setTimeout(tryRead, number * RETRY_STEP_MS, number + 1);
        else setFile({ path });
      }
    };
    void tryRead(1);
    return () => {
      lifetime.abort();
      clearTimeout(timer);
    };
  }, [botId, threadId, path, enabled, reloadKey, mayWake]);

  const refresh = useEffectEvent(async () => {
    if (!path || file?.path !== path) return;
    const stored = await readWorkspaceFile({ botId, threadId }, path, { mayWake: false }).catch(
      ignored("the earlier content stays, for example because the computer was stopped"),
    );
    if (stored) setFile((shown) => (shown === file ? reuseUnchanged(file, { ...stored, path }) : shown));
  });
  useEffect(() => {
    if (!busy) void refresh();
  }, [busy]);

  // An object URL has the app's origin, so it must never have a type that can run scripts.
  const url = useObjectUrl(read.bytes, !read.mime || /html|xml/i.test(read.mime) ? BYTES_TYPE : read.mime);
  const isReady = read.path === path && (!read.bytes || url !== undefined);
  return isReady ? { ...read, url } : EMPTY_READ;
}

function fileReadOf(stored: WorkspaceFile): FileRead {
  const file = withText(stored);
  const { path, content, type, encoding, mimeType } = file;
  if (typeof content !== "string" || (type !== "text" && encoding !== "base64")) return { path, unavailable: true };
  if (type === "text") return { path, text: content, mime: mimeType, unavailable: false };
  const bytes = fileBytes(file);
  const mime = mimeType ?? (/\.pdf$/i.test(path) ? "application/pdf" : BYTES_TYPE);
  return { path, mime, bytes, unavailable: false };
}
