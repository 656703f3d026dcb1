import { reasonOf } from "@shared/errors/reason";
import { useCallback, useEffect, useState } from "react";
import { LatestValue, useLatestValue } from "@/lib/loading/latest-value";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { WorkspaceCommit } from "@/lib/records/bot-profile";
import { botPath } from "../bot-api";

const PAGE_SIZE = 40;

type Diff = { readonly status: "loading" } | { readonly status: "loaded" | "failed"; readonly text: string };

interface CommitPage {
  readonly commits: readonly WorkspaceCommit[];
  readonly hasMore: boolean;
}

/**
 * Loads a bot's commits page by page, and each diff once. A diff that failed is requested again when it is reopened.
 */
export function useCommits(botId: string) {
  const [list] = useState(() => new LatestValue<CommitPage>());
  const [diffs, setDiffs] = useState<Readonly<Record<string, Diff>>>({});

  const load = useCallback(
    (skip: number) =>
      list.load(async () => {
        const page = await fetchLocalApi<CommitPage>(botPath(botId, `commits?limit=${PAGE_SIZE}&skip=${skip}`));
        const shown = list.loaded.value;
        return skip > 0 && shown ? appendOlderCommits(shown, page) : page;
      }),
    [botId, list],
  );
  const reload = useCallback(() => load(0), [load]);

  useEffect(() => void reload(), [reload]);

  async function loadDiff(sha: string) {
    if (sha in diffs && diffs[sha]?.status !== "failed") return;
    const setDiff = (diff: Diff) => setDiffs((known) => ({ ...known, [sha]: diff }));
    setDiff({ status: "loading" });
    try {
      const { patch } = await fetchLocalApi<{ patch: string }>(
        botPath(botId, `commits/${encodeURIComponent(sha)}/diff`),
      );
      setDiff({ status: "loaded", text: patch.replace(/\n$/, "") || "(no textual changes)" });
    } catch (failure) {
      setDiff({ status: "failed", text: `Could not load this change: ${reasonOf(failure)}` });
    }
  }

  return { list: { loaded: useLatestValue(list), reload }, loadOlder: load, diffs, loadDiff };
}

/** New commits shift the pages, so an older page can repeat commits that are already shown. */
function appendOlderCommits({ commits }: CommitPage, page: CommitPage): CommitPage {
  const shown = new Set(commits.map(({ sha }) => sha));
  return { commits: [...commits, ...page.commits.filter(({ sha }) => !shown.has(sha))], hasMore: page.hasMore };
}
