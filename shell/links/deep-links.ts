import { isAbsolute, normalize, parse as parsePath } from "node:path";
import { newThreadLinkUrl, parseNewThreadLink } from "@shared/links/new-thread-link";
import { isFolder } from "../host/is-folder";
import type { PageMessages } from "../host/page-messages";
import { recipeLinkFrom } from "./recipe-link";

/** The links queued for one channel, and whether the current document has subscribed to it. */
interface LinkQueue {
  readonly channel: string;
  readonly capacity: number;
  waiting: string[];
  isSubscribed: boolean;
}

/**
 * Delivers deep links to the page. Links are queued until the current document fetches the pending ones, so none is
 * lost during start-up, sign-in or a reload.
 */
export class DeepLinks {
  readonly #page: PageMessages;
  readonly #links: LinkQueue = {
    channel: "deeplink:open",
    capacity: Number.POSITIVE_INFINITY,
    waiting: [],
    isSubscribed: false,
  };
  /** Holds one link: a newer recipe replaces a queued one. */
  readonly #recipes: LinkQueue = { channel: "package:install", capacity: 1, waiting: [], isSubscribed: false };

  constructor(page: PageMessages) {
    this.#page = page;
    page.handle("deeplink:pending", () => takeAll(this.#links));
    page.handle("package:pending", () => takeAll(this.#recipes));
  }

  openDeepLink(link: string): void {
    const recipe = recipeLinkFrom(link);
    const checked = recipe ? { link: recipe } : checkLink(link);
    if ("error" in checked) console.warn(`[deep-link] ignored a orvanebot://new-thread link: ${checked.error}`);
    else this.#deliver(recipe ? this.#recipes : this.#links, checked.link);
  }

  /** Queues links again until the next document subscribes. */
  documentGone(): void {
    this.#links.isSubscribed = false;
    this.#recipes.isSubscribed = false;
  }

  #deliver(queue: LinkQueue, link: string): void {
    if (queue.isSubscribed) this.#page.send(queue.channel, link);
    else queue.waiting = [...queue.waiting, link].slice(-queue.capacity);
  }
}

/** Returns the first `orvanebot://` link among the command-line arguments. */
export function deepLinkFrom(parameters: readonly unknown[]): string | undefined {
  return parameters.find(
    (parameter): parameter is string => typeof parameter === "string" && /^orvanebot:\/\//i.test(parameter),
  );
}

/**
 * Validates a new-thread link, including that its folder exists, and returns it in canonical form. Other links pass
 * through for the page to parse.
 */
export function checkLink(link: string): { readonly link: string } | { readonly error: string } {
  const request = parseNewThreadLink(link);
  if (!("error" in request)) {
    const folder = cleanLinkFolder(request.folder);
    if (!folder) return { error: "invalid-folder" };
    return isFolder(folder) ? { link: newThreadLinkUrl({ ...request, folder }) } : { error: "folder-missing" };
  }
  return request.error === "not-a-link" ? { link } : request;
}

/** Normalises a folder path; returns undefined unless it is absolute on this system. */
function cleanLinkFolder(folder: string): string | undefined {
  if (!isAbsolute(folder)) return undefined;
  const path = normalize(folder);
  return path === parsePath(path).root ? path : path.replace(/[\\/]+$/, "");
}

function takeAll(queue: LinkQueue): string[] {
  const links = queue.waiting;
  queue.waiting = [];
  queue.isSubscribed = true;
  return links;
}
