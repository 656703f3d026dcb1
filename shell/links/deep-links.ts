import { isAbsolute, normalize, parse as parsePath } from "node:path";
import { newThreadLink, parseNewThreadLink } from "@shared/links/new-thread-link";
import { isFolder } from "../host/is-folder";
import type { PageMessages } from "../host/page-messages";
import { recipeLinkFrom } from "./recipe-link";

/** The links queued for one channel, and whether the current document has subscribed to it. */
interface Line {
  readonly channel: string;
  readonly longest: number;
  waiting: string[];
  isHeard: boolean;
}

/**
 * Delivers deep links to the page. Links are queued until the current document fetches the pending ones, so none is
 * lost during start-up, sign-in or a reload.
 */
export class DeepLinks {
  readonly #page: PageMessages;
  readonly #links: Line = { channel: "deeplink:open", longest: Number.POSITIVE_INFINITY, waiting: [], isHeard: false };
  /** Holds one link: a newer recipe replaces a queued one. */
  readonly #recipes: Line = { channel: "package:install", longest: 1, waiting: [], isHeard: false };

  constructor(page: PageMessages) {
    this.#page = page;
    page.handle("deeplink:pending", () => takeAll(this.#links));
    page.handle("package:pending", () => takeAll(this.#recipes));
  }

  open(link: string): void {
    const recipe = recipeLinkFrom(link);
    const checked = recipe ? { link: recipe } : checkLink(link);
    if ("problem" in checked) console.warn(`[deep-link] ignored a orvanebot://new-thread link: ${checked.problem}`);
    else this.#bring(recipe ? this.#recipes : this.#links, checked.link);
  }

  /** Queues links again until the next document subscribes. */
  documentGone(): void {
    this.#links.isHeard = false;
    this.#recipes.isHeard = false;
  }

  #bring(line: Line, link: string): void {
    if (line.isHeard) this.#page.send(line.channel, link);
    else line.waiting = [...line.waiting, link].slice(-line.longest);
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
export function checkLink(link: string): { readonly link: string } | { readonly problem: string } {
  const request = parseNewThreadLink(link);
  if (!("problem" in request)) {
    const folder = cleanFolder(request.folder);
    if (!folder) return { problem: "invalid-folder" };
    return isFolder(folder) ? { link: newThreadLink({ ...request, folder }) } : { problem: "folder-missing" };
  }
  return request.problem === "not-a-link" ? { link } : request;
}

/** Normalises a folder path; returns undefined unless it is absolute on this system. */
function cleanFolder(folder: string): string | undefined {
  if (!isAbsolute(folder)) return undefined;
  const path = normalize(folder);
  return path === parsePath(path).root ? path : path.replace(/[\\/]+$/, "");
}

function takeAll(line: Line): string[] {
  const links = line.waiting;
  line.waiting = [];
  line.isHeard = true;
  return links;
}
