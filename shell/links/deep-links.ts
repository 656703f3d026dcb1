import { isAbsolute, normalize, parse as parsePath } from "node:path";
import { newThreadLink, parseNewThreadLink } from "@shared/links/new-thread-link";
import { isFolder } from "../host/is-folder";
import type { PageMessages } from "../host/page-messages";
import { recipeLinkFrom } from "./recipe-link";

/** What waits for the page on one of its channels, and whether the document that is open now takes it. */
interface Line {
  readonly channel: string;
  readonly longest: number;
  waiting: string[];
  isHeard: boolean;
}

/**
 * Brings links from outside to the page. A link waits until the document that is open has asked for what waited, so
 * none is lost while the app starts, shows the sign-in screen or loads again.
 */
export class DeepLinks {
  readonly #page: PageMessages;
  readonly #links: Line = { channel: "deeplink:open", longest: Number.POSITIVE_INFINITY, waiting: [], isHeard: false };
  /** A newer recipe takes the place of one that still waits. */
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

  /** The next document has to ask for itself. */
  documentGone(): void {
    this.#links.isHeard = false;
    this.#recipes.isHeard = false;
  }

  #bring(line: Line, link: string): void {
    if (line.isHeard) this.#page.send(line.channel, link);
    else line.waiting = [...line.waiting, link].slice(-line.longest);
  }
}

/** The first link of the app in a command line. */
export function deepLinkFrom(parameters: readonly unknown[]): string | undefined {
  return parameters.find(
    (parameter): parameter is string => typeof parameter === "string" && /^orvanebot:\/\//i.test(parameter),
  );
}

/**
 * Only a checked link to a new thread reaches the page, spelled in one way, and only for a folder that is there. All
 * other links are the page's to read.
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

/** The folder as this system spells it, if it is absolute here. */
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
