import { useEffect } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { showInFolder } from "@/lib/files/show-in-folder";
import { translate } from "@/lib/language/translate";
import { showError, showNotice } from "@/lib/notices/notices";

const [FILE_NAME, FOLDER_NAME] = [/[^\\/]+$/, /[^\\/]+(?=[\\/][^\\/]+$)/];

/**
 * Shows a notice with the location of each download, because the desktop app's window has no browser toolbar that lists
 * downloads.
 */
export function useSavedFileNotices(): void {
  useEffect(() => desktopBridge()?.onFileSaved?.(showSavedFile), []);
}

function showSavedFile(path: string): void {
  showNotice({
    title: FILE_NAME.exec(path)?.[0],
    text: translate("attach.savedTo", { path: FOLDER_NAME.exec(path)?.[0] ?? path }),
    action: { label: translate("chat.showInFolder"), run: () => void showInFolder(path).catch(showError) },
  });
}
