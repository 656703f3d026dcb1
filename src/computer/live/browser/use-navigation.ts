import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";
import { fetchServedPage, parsePreviewTarget, type ServedPage } from "@/lib/workspace/preview-target";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";

export type Navigation = ReturnType<typeof useNavigation>;

/** The page whose address the user typed. It closes when `context` changes, because it would cover the newer page. */
export function useNavigation(owner: WorkspaceOwner, context: string) {
  const [visited, setVisited] = useState<{ readonly page: ServedPage; readonly context: string }>();
  if (visited && visited.context !== context) setVisited(undefined);
  const [count, setCount] = useState(0);
  const [error, setError] = useState<string>();
  const [isBusy, setBusy] = useState(false);
  const clearError = () => setError(undefined);

  /** Resolves with whether the page is shown. */
  async function navigateAddress(text: string): Promise<boolean> {
    const target = parsePreviewTarget(text);
    setError(target ? undefined : "Type a page on this computer, like localhost:3000");
    if (!target) return false;
    setBusy(true);
    try {
      setVisited({ page: await fetchServedPage(owner, target), context });
      setCount((before) => before + 1);
      return true;
    } catch (failure) {
      setError(reasonOf(failure));
      return false;
    } finally {
      setBusy(false);
    }
  }

  function leavePage() {
    setVisited(undefined);
    clearError();
  }

  return { page: visited?.page, count, error, isBusy, navigateAddress, clearError, back: leavePage };
}
