import { useEffect, useMemo, useRef, useState } from "react";
import { readWorkspaceFile, type WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { useOnComputerStart } from "@/store";
import { workspaceImageDataUrl } from "../workspace-image";
import { collectPageAssets, inlinePageAssets, type PageAsset } from "./page-assets";

const ATTEMPTS = 3;
const RETRY_AFTER_MS = 1200;

export interface LoadedPage {
  /** The page with its assets inlined; undefined while it loads. */
  readonly html?: string;
  /** True if the page could not be read, or if no file was given. */
  readonly failed: boolean;
}

/**
 * Loads an HTML file from a bot's workspace and inlines its assets. `reloads` counts the user's clicks on Reload; only
 * the first request after such a click may wake the computer.
 */
export function useWorkspaceHtmlPage(botId?: string, threadId?: string, path?: string, reloads = 0): LoadedPage {
  const wanted = useMemo(
    () => (botId && threadId && path ? { owner: { botId, threadId }, path, reloads } : undefined),
    [botId, threadId, path, reloads],
  );
  const [loaded, setLoaded] = useState<LoadedPage & { readonly wanted: typeof wanted }>();
  const handledReloads = useRef(reloads);
  const [starts, setStarts] = useState(0);
  const isMissing = wanted !== undefined && (loaded?.wanted !== wanted || loaded.failed);
  useOnComputerStart(isMissing, () => setStarts(starts + 1));
  // biome-ignore lint/correctness/useExhaustiveDependencies: `starts` loads the page again
  useEffect(() => {
    if (!wanted) return undefined;
    let isCurrent = true;
    const mayWake = wanted.reloads > handledReloads.current;
    handledReloads.current = wanted.reloads;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const attempt = async (number: number) => {
      try {
        const html = await loadPage(wanted.owner, wanted.path, mayWake && number === 1);
        if (isCurrent) setLoaded({ wanted, html, failed: false });
      } catch {
        if (!isCurrent) return;
        if (number < ATTEMPTS) timer = setTimeout(() => void attempt(number + 1), number * RETRY_AFTER_MS);
        else setLoaded({ wanted, failed: true });
      }
    };
    void attempt(1);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [wanted, starts]);

  if (!wanted) return { failed: true };
  return loaded?.wanted === wanted ? loaded : { failed: false };
}

async function loadPage(owner: WorkspaceOwner, path: string, mayWake: boolean): Promise<string> {
  const { type, content } = await readWorkspaceFile(owner, path, { mayWake });
  if (type !== "text" || content === undefined) throw new Error(`${path} is no text file`);
  const assets = new Map<string, string>();
  await Promise.all(
    collectPageAssets(content, path).map(async (asset) => {
      const text = await loadAsset(owner, asset).catch(() => undefined);
      if (text !== undefined) assets.set(asset.path, text);
    }),
  );
  return inlinePageAssets(content, path, assets);
}

async function loadAsset(owner: WorkspaceOwner, { kind, path }: PageAsset): Promise<string | undefined> {
  const file = await readWorkspaceFile(owner, path, { mayWake: false });
  if (kind === "image") return workspaceImageDataUrl(path, file);
  return file.type === "text" ? file.content : undefined;
}
