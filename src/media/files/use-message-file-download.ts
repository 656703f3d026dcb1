import { useEffect, useRef, useState } from "react";
import { baseName } from "@/lib/attachments/attachment-tags";
import { fetchMessageFile, type MessageRef } from "@/lib/attachments/message-file";
import { downloadFileName } from "@/lib/files/download-name";
import { saveFile } from "@/lib/files/save-file";
import { translate } from "@/lib/language/translate";
import { referredPath } from "@/lib/links/local-path";

export type Download =
  | { readonly state: "idle" | "saving" }
  | { readonly state: "saved"; readonly name: string }
  | { readonly state: "failed"; readonly reason: string };

const IDLE: Download = { state: "idle" };
const SAVED_SHOWN_MS = 4000;

/**
 * Downloads a file that a message refers to and reports the state. Unmounting or changing the file cancels the
 * download.
 */
export function useMessageFileDownload(
  path: string,
  message: MessageRef | undefined,
  name = baseName(referredPath(path)),
): { readonly download: Download; readonly save: () => Promise<void> } {
  const file = JSON.stringify([message?.threadId, message?.messageId, path]);
  const [latest, setLatest] = useState({ file, download: IDLE });
  const request = useRef<AbortController>(undefined);
  const download = latest.file === file ? latest.download : IDLE;
  const show = (next: Download) => setLatest({ file, download: next });

  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `file` must abort the previous download
  useEffect(() => {
    return () => {
      request.current?.abort();
      request.current = undefined;
    };
  }, [file]);

  useEffect(() => {
    if (latest.download.state !== "saved") return undefined;
    const timer = setTimeout(() => setLatest({ file: latest.file, download: IDLE }), SAVED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [latest]);

  async function save(): Promise<void> {
    if (request.current) return;
    if (!message) return show({ state: "failed", reason: translate("attach.unavailableOld") });
    const current = new AbortController();
    request.current = current;
    show({ state: "saving" });
    try {
      const response = await fetchMessageFile(path, message, current.signal);
      const content = await response.blob();
      if (current.signal.aborted) return;
      const header = response.headers.get("content-disposition");
      const savedName = downloadFileName({ header, name, path, mime: content.type });
      saveFile(content, savedName);
      show({ state: "saved", name: savedName });
    } catch (error) {
      if (current.signal.aborted) return;
      const reason = error instanceof Error ? error.message : "";
      show({ state: "failed", reason: reason || translate("attach.saveFailed") });
    } finally {
      if (request.current === current) request.current = undefined;
    }
  }
  return { download, save };
}
