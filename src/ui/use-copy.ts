import { useEffect, useRef, useState } from "react";

/**
 * Copies text and sets `isCopied` briefly. A clipboard error is ignored: the user can still select the text manually.
 */
export function useCopy(shownForMs: number): { isCopied: boolean; copy: (text: string) => Promise<void> } {
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  async function copy(text: string) {
    try {
      await navigator.clipboard.writeText(text);
    } catch {
      return;
    }
    clearTimeout(timer.current);
    setCopied(true);
    timer.current = setTimeout(() => setCopied(false), shownForMs);
  }
  return { isCopied, copy };
}
