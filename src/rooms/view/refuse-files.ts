import type { ClipboardEvent, DragEvent } from "react";
import { shouldPasteText } from "@/lib/attachments/clipboard-images";
import { translate } from "@/lib/language/translate";
import { showNotice } from "@/lib/notices/notices";

/** Event handlers that tell the user that a pasted or dropped file can't be sent. */
export const refuseFiles = {
  onPaste({ clipboardData }: ClipboardEvent) {
    if (clipboardData.files.length > 0 && !shouldPasteText(clipboardData)) showTextOnly();
  },
  onDragOver(event: DragEvent) {
    if (event.dataTransfer.types.includes("Files")) event.preventDefault(); // otherwise the browser opens the file
  },
  onDrop(event: DragEvent) {
    if (event.dataTransfer.files.length === 0) return;
    event.preventDefault();
    showTextOnly();
  },
};

function showTextOnly(): void {
  showNotice({ text: translate("rooms.textOnly") });
}
