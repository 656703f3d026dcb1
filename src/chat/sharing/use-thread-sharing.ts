import { tryCopyText } from "@/lib/clipboard/copy-text";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import type { ThreadShare } from "@/lib/records/share";
import type { PreviewTarget } from "@/lib/workspace/preview-target";
import { useBriefValue } from "@/ui";

const COMPACT_TIMEOUT_MS = 120_000;
const COMPACT_OUTCOME_SHOWN_MS = 3000;
const LINK_COPIED_SHOWN_MS = 1800;

export const SHARE_SITE_TITLE = "Share the site";

export interface SharedThread {
  readonly botId: string;
  readonly threadId: string;
}

export type CompactState = "idle" | "busy" | "done" | "failed";

export type ThreadSharing = ReturnType<typeof useThreadSharing>;

export function shareAddress({ previewUrl, threadUrl }: ThreadShare): string {
  return previewUrl ?? threadUrl;
}

/** The share menu's requests for one thread. Their outcome becomes a notice if the menu is closed by then. */
export function useThreadSharing({ botId, threadId }: SharedThread) {
  const path = `/api/bots/${botId}/threads/${threadId}`;
  const shares = useApiResource<{ readonly shares: readonly ThreadShare[] }>(`${path}/shares`);
  const compacting = useAction({
    key: `compact ${threadId}`,
    title: translate("chat.share.compact"),
    doneNotice: () => ({ title: translate("chat.share.compact"), text: translate("chat.share.compacted") }),
  });
  const [compactOutcome, showCompactOutcome] = useBriefValue<CompactState>(COMPACT_OUTCOME_SHOWN_MS);
  const sharing = useNamedAction<string, string>({
    key: `share ${threadId}`, // so that a second try after the menu was closed creates no second link
    title: SHARE_SITE_TITLE,
    doneNotice: (link) => ({
      title: SHARE_SITE_TITLE,
      text: link,
      action: { label: "Copy link", run: () => void copying.run(() => copy(link)) },
    }),
  });
  const revoking = useNamedAction({ title: "Revoke a link" });
  const copying = useAction();
  const [copiedLink, showCopiedLink] = useBriefValue<string>(LINK_COPIED_SHOWN_MS);
  const copyLink = (link: string) =>
    copying.run(
      () => copy(link),
      () => showCopiedLink(link),
    );

  return {
    shares,
    errors: [compacting, sharing, revoking, copying].flatMap(({ error }) => error || []),
    /** The port of the site that is being shared, or the id of the share that is being revoked. */
    pending: sharing.running ?? revoking.running,
    copiedLink,
    compactState: compacting.isRunning ? "busy" : (compactOutcome ?? "idle"),
    copyLink,
    compact: () =>
      compacting.run(
        async () => {
          try {
            await fetchLocalApi(`${path}/compact`, { method: "POST", timeoutMs: COMPACT_TIMEOUT_MS });
          } catch (error) {
            showCompactOutcome("failed");
            throw error;
          }
        },
        () => showCompactOutcome("done"),
      ),
    shareSite: ({ port, path: sitePath }: PreviewTarget) =>
      sharing.run(
        String(port),
        async (attemptId) => {
          const request = { method: "POST", json: { port, path: sitePath }, attemptId };
          const { share } = await fetchLocalApi<{ share: ThreadShare }>(`${path}/shares`, request);
          await shares.reload();
          return shareAddress(share);
        },
        copyLink,
      ),
    revoke: (shareId: string) =>
      revoking.run(shareId, async () => {
        await fetchLocalApi(`${path}/shares/${encodeURIComponent(shareId)}`, { method: "DELETE" });
        await shares.reload();
      }),
  };
}

async function copy(link: string): Promise<void> {
  if (!(await tryCopyText(link))) throw new Error("Clipboard unavailable — the link is shown below.");
}
