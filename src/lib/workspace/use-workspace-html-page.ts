import { ignored } from "@shared/errors/ignored";
import { useEffect, useMemo, useState } from "react";
import {
  collectPageAssets,
  collectStyleImages,
  inlinePageAssets,
  inlineStyleImages,
  type PageAsset,
  resolvePageRef,
} from "./page-assets";
import { readWorkspaceFile, type WorkspaceOwner } from "./workspace-file";
import { workspaceImageDataUrl } from "./workspace-image";

const ATTEMPTS = 3;
const RETRY_AFTER_MS = 1200;

export interface LoadedPage {
  /** The page with its assets inlined; undefined while it loads. */
  readonly html?: string;
  /** True if the page could not be read, or if no file was given. */
  readonly failed: boolean;
  /** How often a refresh has found the page changed. */
  readonly changes?: number;
}

interface PageOptions {
  /** A change of this value reloads the page. */
  readonly reloadKey?: string;
  /** A change of this value reads the page again. The current one stays visible meanwhile. */
  readonly refreshKey?: string;
  /** Whether the first attempt may wake a stopped computer. Retries and refreshes never do. */
  readonly mayWake?: boolean;
  /** The page's HTML, if the caller has read it. Change `refreshKey` along with it. */
  readonly content?: string;
}

/** Loads an HTML file from a bot's workspace and inlines its assets. */
export function useWorkspaceHtmlPage(
  botId?: string,
  threadId?: string,
  path?: string,
  { reloadKey = "", refreshKey = "", mayWake = true, content }: PageOptions = {},
): LoadedPage {
  const wanted = useMemo(() => {
    if (!botId || !threadId || !path) return undefined;
    return { owner: { botId, threadId }, path, reloadKey, mayWake, assets: new Map<string, string>() };
  }, [botId, threadId, path, reloadKey, mayWake]);
  const [loaded, setLoaded] = useState<LoadedPage & { readonly wanted: typeof wanted }>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `refreshKey` reads the page again
  useEffect(() => {
    if (!wanted) return undefined;
    const lifetime = new AbortController();
    const { signal } = lifetime;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const known = loaded?.wanted === wanted ? loaded : undefined;
    const mayWakeFirst = wanted.mayWake && !known;
    const tryLoading = async (number: number) => {
      try {
        const text = content ?? (await readPage(wanted, mayWakeFirst && number === 1));
        const html = await withPageAssets(wanted.owner, wanted.path, text, wanted.assets);
        if (known?.html !== undefined) await waitWhileInFrame(signal);
        if (signal.aborted) return;
        setLoaded((shown) => {
          if (shown?.wanted !== wanted || shown.html === undefined) return { wanted, html, failed: false };
          return shown.html === html ? shown : { ...shown, html, changes: (shown.changes ?? 0) + 1 };
        });
      } catch {
        if (signal.aborted) return;
        if (number < ATTEMPTS) timer = setTimeout(() => void tryLoading(number + 1), number * RETRY_AFTER_MS);
        else setLoaded((shown) => (shown?.wanted === wanted ? shown : { wanted, failed: true }));
      }
    };
    void tryLoading(1);
    return () => {
      lifetime.abort();
      clearTimeout(timer);
    };
  }, [wanted, refreshKey]);

  if (!wanted) return { failed: true };
  return loaded?.wanted === wanted ? loaded : { failed: false };
}

/**
 * Waits until no framed page has the focus. A page that is replaced while the user works in it would lose what they
 * have typed. Never resolves if the signal aborts meanwhile.
 */
async function waitWhileInFrame(signal: AbortSignal): Promise<void> {
  while (document.activeElement instanceof HTMLIFrameElement) {
    await new Promise((resolve) => window.addEventListener("focus", resolve, { once: true, signal }));
  }
}

async function readPage({ owner, path }: { owner: WorkspaceOwner; path: string }, mayWake: boolean): Promise<string> {
  const { type, content } = await readWorkspaceFile(owner, path, { mayWake });
  if (type !== "text" || content === undefined) throw new Error(`${path} is no text file`);
  return content;
}

/**
 * Inlines the assets of a page in a bot's workspace. Never rejects and wakes no computer. To load a page again, pass
 * the same `assets`: those that can't be read now, for example because the computer sleeps, then keep their content.
 */
export async function withPageAssets(
  owner: WorkspaceOwner,
  path: string,
  content: string,
  assets = new Map<string, string>(),
): Promise<string> {
  const [page] = await Promise.all([
    withStyleImages(owner, path, content, assets),
    loadAssets(owner, path, collectPageAssets(content, path), assets),
  ]);
  return inlinePageAssets(page, path, assets);
}

/** Inlines the images in the styles of a page or style sheet. */
async function withStyleImages(
  owner: WorkspaceOwner,
  path: string,
  content: string,
  assets: Map<string, string>,
): Promise<string> {
  await loadAssets(owner, path, collectStyleImages(content, path), assets);
  return inlineStyleImages(content, path, assets);
}

/** Loads the assets of the file at `path`. Leaves out those that can't be read. */
async function loadAssets(
  owner: WorkspaceOwner,
  path: string,
  wanted: readonly PageAsset[],
  assets: Map<string, string>,
): Promise<void> {
  await Promise.all(
    wanted.map(async (asset) => {
      for (const candidate of possiblePaths(asset.path, path)) {
        const found = { ...asset, path: candidate };
        const text = await loadAsset(owner, found).catch(ignored("the page shows without the asset"));
        if (text === undefined) continue;
        const isStyle = asset.kind === "style";
        assets.set(asset.path, isStyle ? await withStyleImages(owner, candidate, text, assets) : text);
        break;
      }
    }),
  );
}

/** Loads a local image of a page as a data URL. Returns undefined if there is none. */
export async function loadPageImage(
  owner: WorkspaceOwner,
  reference: string,
  page: string,
): Promise<string | undefined> {
  const path = resolvePageRef(reference, page);
  if (!path) return undefined;
  const images = new Map<string, string>();
  await loadAssets(owner, page, [{ kind: "image", path }], images);
  return images.get(path);
}

/** Finds the file to which a link in a page leads. Returns undefined for an external URL. */
export async function findLinkedFile(
  owner: WorkspaceOwner,
  reference: string,
  page: string,
): Promise<string | undefined> {
  // A link to a folder leads to its start page.
  const linked = resolvePageRef(reference.replace(/\/(?=$|[?#])/, "/index.html"), page);
  if (!linked) return undefined;
  const candidates = possiblePaths(linked, page);
  if (candidates.length === 1) return linked;
  // Skip the page itself: the link "/" in "shop/about/index.html" leads to "shop/index.html".
  for (const candidate of candidates.filter((path) => path !== page)) {
    const found = await readWorkspaceFile(owner, candidate, { mayWake: false }).catch(ignored("tries the next folder"));
    if (found) return found.path;
  }
  return candidates[0];
}

/**
 * Returns the paths to which a reference in a page can lead, nearest first. "/style.css" begins at the root of the
 * page's server, which can be the page's folder or one around it. If none has the file, it is a path on the computer.
 */
function possiblePaths(path: string, page: string): readonly string[] {
  const folders = page.split("/").slice(1, -1);
  if (path.startsWith(`/${folders[0]}/`)) return [path];
  return [...folders.map((_, index) => `/${folders.slice(0, folders.length - index).join("/")}${path}`), path];
}

async function loadAsset(owner: WorkspaceOwner, { kind, path }: PageAsset): Promise<string | undefined> {
  const file = await readWorkspaceFile(owner, path, { mayWake: false });
  if (kind === "image") return workspaceImageDataUrl(path, file);
  return file.type === "text" ? file.content : undefined;
}
