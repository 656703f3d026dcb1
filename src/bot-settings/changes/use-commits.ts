import { reasonOf } from "@shared/errors/reason";
import { useCallback, useEffect, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { WorkspaceCommit } from "@/lib/records/bot-profile";
import { botPath } from "../bot-api";

const PAGE_SIZE = 40;

type Diff = { readonly status: "loading" } | { readonly status: "loaded" | "failed"; readonly text: string };

interface CommitPage {
  readonly commits: readonly WorkspaceCommit[];
  readonly hasMore: boolean;
}

/** Loads a bot's commits page by page, and each diff once. A diff that failed is requested again when it is reopened. */
export function useCommits(botId: string) {
  const [list, setList] = useState<CommitPage>();
  const [error, setError] = useState("");
  const [diffs, setDiffs] = useState<Readonly<Record<string, Diff>>>({});

  const load = useCallback(
    async (skip: number) => {
      setError("");
      try {
        const page = await fetchLocalApi<CommitPage>(botPath(botId, `commits?limit=${PAGE_SIZE}&skip=${skip}`));
        setList((shown) => (skip > 0 && shown ? withOlder(shown, page) : page));
      } catch (failure) {
        setError(reasonOf(failure));
      }
    },
    [botId],
  );

  useEffect(() => void load(0), [load]);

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

  return { list, error, diffs, load, loadDiff };
}

/** New commits shift the pages, so an older page can repeat commits that are already shown. */
function withOlder({ commits }: CommitPage, page: CommitPage): CommitPage {
  const shown = new Set(commits.map(({ sha }) => sha));
  return { commits: [...commits, ...page.commits.filter(({ sha }) => !shown.has(sha))], hasMore: page.hasMore };
}
