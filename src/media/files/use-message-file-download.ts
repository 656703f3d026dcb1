import { ignored } from "@shared/errors/ignored";
import { baseName } from "@/lib/attachments/attachment-tags";
import { fetchMessageFile, type MessageRef } from "@/lib/attachments/message-file";
import { desktopBridge } from "@/lib/bridge/bridge";
import { downloadFileName } from "@/lib/files/download-name";
import { saveFile } from "@/lib/files/save-file";
import { showIfLocal } from "@/lib/files/show-in-folder";
import { translate } from "@/lib/language/translate";
import { referredPath } from "@/lib/links/local-path";
import { useAction } from "@/lib/local-api/use-action";
import { useBriefValue } from "@/ui";

export type Download =
  | { readonly state: "idle" | "saving" }
  | { readonly state: "saved"; readonly name: string }
  | { readonly state: "failed"; readonly reason: string };

const SAVED_SHOWN_MS = 4000;

/**
 * Downloads a file that a message refers to and reports the state. A file on this computer is shown in its folder
 * instead, because only files of the cloud computer can be downloaded. The download continues while its message is
 * scrolled away or its thread is closed. For a chip, pass the file name that it displays.
 */
export function useMessageFileDownload(
  path: string,
  message: MessageRef | undefined,
  chipName?: string,
): { readonly download: Download; readonly save: () => Promise<void> } {
  const name = chipName ?? baseName(referredPath(path));
  // The desktop app itself shows where a download was saved, or why it failed, so do not report that twice.
  const isReported = desktopBridge()?.onFileSaved !== undefined;
  // A message can have both a link and a chip for a file. Only the one that was clicked shows the state.
  const control = chipName === undefined ? "link" : "chip";
  const { isRunning, error, run } = useAction<string>({
    key: `download ${JSON.stringify([control, message?.threadId, message?.messageId, path])}`,
    title: translate("attach.saveAria", { name }),
    fallbackError: translate("attach.saveFailed"),
    doneNotice: () => (isReported ? undefined : { title: name, text: translate("attach.downloaded") }),
  });
  const [savedName, showSaved] = useBriefValue<string>(SAVED_SHOWN_MS);

  async function download(): Promise<string> {
    if (!message) throw new Error(translate("attach.unavailableOld"));
    const response = await fetchMessageFile(path, message);
    const content = await response.blob();
    const header = response.headers.get("content-disposition");
    const fileName = downloadFileName({ header, name, path, mime: content.type });
    saveFile(content, fileName);
    return fileName;
  }
  async function save(): Promise<void> {
    const showing = showIfLocal(path);
    if (await showing.catch(ignored("the action below reports it", false))) return;
    await run(() => showing.then(download), isReported ? undefined : showSaved);
  }
  return { download: stateOf(), save };

  function stateOf(): Download {
    if (isRunning) return { state: "saving" };
    if (error) return { state: "failed", reason: error };
    return savedName === undefined ? { state: "idle" } : { state: "saved", name: savedName };
  }
}
