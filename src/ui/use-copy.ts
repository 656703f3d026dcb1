import { copyText } from "@/lib/clipboard/copy-text";
import { useBriefValue } from "./use-brief-value";

/** Copies text to the clipboard and sets `isCopied` for `shownForMs`. */
export function useCopy(shownForMs: number): { isCopied: boolean; copy: (text: string) => Promise<void> } {
  const [isCopied = false, showCopied] = useBriefValue<true>(shownForMs);
  async function copy(text: string) {
    if (await copyText(text)) showCopied(true);
  }
  return { isCopied, copy };
}
