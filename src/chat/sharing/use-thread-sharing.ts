import { reasonOf } from "@shared/errors/reason";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { copyText } from "@/lib/clipboard/copy-text";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { ThreadShare } from "@/lib/records/share";
import { useBriefValue } from "@/ui";
import type { PreviewService } from "./preview-services";

const COMPACT_TIMEOUT_MS = 120_000;
const COMPACT_OUTCOME_SHOWN_MS = 3000;
const LINK_COPIED_SHOWN_MS = 1800;

export interface SharedThread {
  readonly botId: string;
  readonly threadId: string;
}

export type CompactState = "idle" | "busy" | "done" | "failed";

export type ThreadSharing = ReturnType<typeof useThreadSharing>;

export function shareAddress({ previewUrl, threadUrl }: ThreadShare): string {
  return previewUrl ?? threadUrl;
}

/** The share menu's requests for one thread. The share list loads whenever `isActive` turns true. */
export function useThreadSharing(thread: SharedThread | undefined, isActive: boolean) {
  const path = thread && `/api/bots/${thread.botId}/threads/${thread.threadId}`;
  const [shares, setShares] = useState<readonly ThreadShare[]>([]);
  const [error, setError] = useState<string>();
  /** The site that is being shared, by port, or the share that is being revoked, by id. */
  const [pending, setPending] = useState<number | string>();
  const [copiedLink, showCopiedLink] = useBriefValue<string>(LINK_COPIED_SHOWN_MS);
  const [isCompacting, setCompacting] = useState(false);
  const [compactOutcome, showCompactOutcome] = useBriefValue<CompactState>(COMPACT_OUTCOME_SHOWN_MS);
  const latestLoad = useRef(0);

  async function loadShares() {
    const load = ++latestLoad.current;
    const result = await fetchLocalApi<{ shares: readonly ThreadShare[] }>(`${path}/shares`).then(
      (response) => ({ shares: response.shares, error: undefined }),
      (failure) => ({ shares: [], error: reasonOf(failure) }),
    );
    if (load !== latestLoad.current) return;
    setShares(result.shares);
    setError(result.error);
  }
  const loadOnOpen = useEffectEvent(loadShares);
  useEffect(() => {
    if (isActive && path) void loadOnOpen();
  }, [isActive, path]);

  async function run(key: number | string, action: () => Promise<void>) {
    setPending(key);
    setError(undefined);
    await action().catch((failure) => setError(reasonOf(failure)));
    setPending(undefined);
  }

  async function copyLink(link: string) {
    if (await copyText(link)) showCopiedLink(link);
    else setError("Clipboard unavailable — the link is shown below.");
  }

  return {
    shares,
    error,
    pending,
    copiedLink,
    compactState: isCompacting ? "busy" : (compactOutcome ?? "idle"),
    copyLink,
    async compact() {
      setCompacting(true);
      try {
        await fetchLocalApi(`${path}/compact`, { method: "POST", timeoutMs: COMPACT_TIMEOUT_MS });
        showCompactOutcome("done");
      } catch (failure) {
        showCompactOutcome("failed");
        setError(reasonOf(failure));
      }
      setCompacting(false);
    },
    shareSite: (site: PreviewService) =>
      run(site.port, async () => {
        const json = { port: site.port, path: site.path };
        const { share } = await fetchLocalApi<{ share: ThreadShare }>(`${path}/shares`, { method: "POST", json });
        // Load first: a successful load clears the error text, and would hide a clipboard failure.
        await loadShares();
        await copyLink(shareAddress(share));
      }),
    revoke: (shareId: string) =>
      run(shareId, async () => {
        await fetchLocalApi(`${path}/shares/${encodeURIComponent(shareId)}`, { method: "DELETE" });
        await loadShares();
      }),
  };
}
