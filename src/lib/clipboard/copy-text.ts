import { translate } from "@/lib/language/translate";
import { type NoticeContent, showError, showNotice } from "@/lib/notices/notices";

/**
 * Writes text to the clipboard. If the clipboard is unavailable or access is denied, shows an error and returns false.
 */
export async function copyText(text: string): Promise<boolean> {
  const isCopied = await tryCopyText(text);
  if (!isCopied) showError(translate("common.copyFailed"));
  return isCopied;
}

/** Like `copyText`, for a caller that shows the error itself. */
export async function tryCopyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return false;
  }
}

/** Shows a notice from which the user can copy a text that is stored nowhere else. It stays until that has worked. */
export function offerLostText(notice: Pick<NoticeContent, "title" | "text">, text: string): void {
  const copy = async () => (await copyText(text)) || offerLostText(notice, text);
  showNotice({ ...notice, action: { label: "Copy text", run: () => void copy() }, shownMs: Number.POSITIVE_INFINITY });
}
