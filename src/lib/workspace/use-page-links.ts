import { useState } from "react";
import { isWebAddress } from "@/lib/links/in-app-browser";
import { Observable, useObservable } from "@/lib/observable/observable";
import { openLinkOfComputer } from "./preview-target";
import { findLinkedFile, loadPageImage } from "./use-workspace-html-page";
import type { WorkspaceOwner } from "./workspace-file";

/** The data and callbacks with which the app serves a page in a sandboxed frame. */
export interface PageServices {
  /** The key under which the page's `localStorage` is stored. Without it, that lasts until the page loads again. */
  readonly itemsKey?: string;
  /** The query and fragment of the page's URL, such as "?id=3#reviews". */
  readonly query?: string;
  /**
   * Called when the user clicks a link to another page or website, and when the page goes to another page by itself. If
   * `isClicked` is false, do not change anything outside the frame. Without `onLink`, websites open in the browser.
   */
  readonly onLink?: (reference: string, isClicked: boolean) => void;
  /** Loads a local image that a script has added to the page. */
  readonly loadImage?: (reference: string) => Promise<string | undefined>;
}

/**
 * By thread id and path, the query and fragment of the link that the user has followed to a page. Without them, the
 * script behind a link such as "product.html?id=3" would find no product.
 */
const queries = new Observable<Readonly<Record<string, string>>>({});

/** Returns the query and fragment of a URL or link; empty if there are none. */
export function queryOf(address: string): string {
  return /[?#].*$/s.exec(address)?.[0] ?? "";
}

/**
 * If a clicked link leads to another place in the same page, scrolls there and returns true. Loading the page again
 * would lose what the user has typed in it.
 */
export function goToFragment(reference: string, currentQuery = ""): boolean {
  const frame = document.activeElement;
  const [search, fragment] = queryOf(reference).split("#", 2);
  if (fragment === undefined || search !== currentQuery.split("#", 1)[0]) return false;
  if (frame instanceof HTMLIFrameElement) frame.contentWindow?.postMessage({ fragment }, "*");
  return true;
}

/**
 * Follows the links of the HTML file at `start` on a bot's computer. A link that the user clicks opens with `onOpen`.
 * If the file goes to another page by itself, such as a login, the frame must show that page: `path` is the file to
 * show. When `reloadKey` changes, it is `start` again, because the bot may have removed the redirect.
 */
export function usePageLinks(owner: WorkspaceOwner, start: string, onOpen: (path: string) => void, reloadKey = "") {
  const [redirect, setRedirect] = useState<{ readonly load: string; readonly path: string }>();
  const load = `${reloadKey} ${start}`;
  const path = redirect?.load === load ? redirect.path : start;
  const query = useObservable(queries)[`${owner.threadId} ${path}`];

  async function followLink(reference: string, isClicked: boolean): Promise<void> {
    if (isWebAddress(reference)) return openLinkOfComputer(reference, owner);
    const frame = document.activeElement;
    const linked = path && (reference.startsWith("?") ? path : await findLinkedFile(owner, reference, path));
    if (!linked || (isClicked && linked === path && goToFragment(reference, query))) return;
    queries.change({ [`${owner.threadId} ${linked}`]: queryOf(reference) });
    if (!isClicked) setRedirect({ load, path: linked });
    else if (document.activeElement === frame) {
      setRedirect(undefined);
      onOpen(linked);
    }
  }
  const loadImage = (reference: string) => loadPageImage(owner, reference, path);
  const services: PageServices = { itemsKey: owner.threadId, query, onLink: followLink, loadImage };
  return { path, services };
}
