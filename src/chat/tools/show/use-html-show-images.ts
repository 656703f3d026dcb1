import { useEffect, useMemo, useState } from "react";
import { readWorkspaceFile } from "@/lib/workspace/workspace-file";
import { workspaceImageDataUrl } from "@/lib/workspace/workspace-image";
import { useOnComputerStart } from "@/store";
import { inlineImageRefs, localImageRefs } from "./image-refs";

const PREVIEW_IMAGE_WAIT_MS = 8000;

export interface PageWithImages {
  /** The page with the images that loaded before the timeout inlined; undefined until then. */
  readonly page?: string;
  /** The data URLs of all images loaded so far, by path. */
  readonly images: ReadonlyMap<string, string>;
}

const NO_IMAGES: ReadonlyMap<string, string> = new Map();

/**
 * Loads a page's local images from the bot's computer, which the sandboxed page cannot reach. Never wakes the computer.
 */
export function useHtmlShowImages(html: string, botId?: string, threadId?: string): PageWithImages {
  const wanted = useMemo(() => {
    const paths = botId && threadId ? localImageRefs(html) : [];
    return { html, paths, owner: { botId: botId ?? "", threadId: threadId ?? "" } };
  }, [html, botId, threadId]);
  const [loaded, setLoaded] = useState<PageWithImages & { readonly wanted: typeof wanted }>();
  const [attempt, setAttempt] = useState(0);
  const isIncomplete = loaded?.wanted === wanted && loaded.images.size < wanted.paths.length;
  useOnComputerStart(isIncomplete, () => setAttempt(attempt + 1));

  // biome-ignore lint/correctness/useExhaustiveDependencies: `attempt` loads the images again
  useEffect(() => {
    const { paths, owner } = wanted;
    if (paths.length === 0) return undefined;
    const images = new Map<string, string>();
    let isPublished = false;
    const ending = new AbortController();

    const publishLoaded = () => {
      isPublished = true;
      if (ending.signal.aborted) return;
      setLoaded((before) => {
        const known = before?.wanted === wanted ? before : undefined;
        const all = new Map([...(known?.images ?? NO_IMAGES), ...images]);
        // Another attempt must not change the page: it would reload, and lose what the user has done in it.
        return { wanted, page: known?.page ?? inlineImageRefs(wanted.html, all), images: all };
      });
    };
    const timer = setTimeout(publishLoaded, PREVIEW_IMAGE_WAIT_MS);
    const loads = paths.map(async (path) => {
      const data = workspaceImageDataUrl(path, await readWorkspaceFile(owner, path, { mayWake: false }));
      if (!data) return;
      images.set(path, data);
      if (isPublished) publishLoaded();
    });
    void Promise.allSettled(loads).then(publishLoaded);
    return () => {
      ending.abort();
      clearTimeout(timer);
    };
  }, [wanted, attempt]);

  if (wanted.paths.length === 0) return { page: html, images: NO_IMAGES };
  return loaded?.wanted === wanted ? loaded : { images: NO_IMAGES };
}
