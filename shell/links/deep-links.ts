import { isAbsolute, normalize, parse as parsePath } from "node:path";
import { newThreadLinkUrl, parseNewThreadLink } from "@shared/links/new-thread-link";
import { isFolder } from "../host/is-folder";
import type { PageMessages } from "../host/page-messages";
import { HeldEvents } from "./held-events";
import { recipeLinkFrom } from "./recipe-link";

const ADVICE: Readonly<Record<string, string>> & { readonly other: string } = {
  "folder-missing": "Its folder does not exist on this computer. Create it or bring it back, then open the link again.",
  "invalid-folder": "It does not name a folder of this computer. Choose the folder above the message box instead.",
  other: "It is damaged. Copy it again from where you found it.",
};

/** Delivers deep links to the page. */
export class DeepLinks {
  readonly #links: HeldEvents;
  /** Queued recipe links. Only one is held: a newer recipe replaces it. */
  readonly #recipes: HeldEvents;
  readonly #reportFailure: (message: string, detail: string) => void;

  constructor(page: PageMessages, reportFailure: (message: string, detail: string) => void) {
    this.#reportFailure = reportFailure;
    const capacity = Number.POSITIVE_INFINITY;
    this.#links = new HeldEvents(page, { channel: "deeplink:open", pendingChannel: "deeplink:pending", capacity });
    this.#recipes = new HeldEvents(page, {
      channel: "package:install",
      pendingChannel: "package:pending",
      capacity: 1,
    });
  }

  openDeepLink(link: string): void {
    const recipe = recipeLinkFrom(link);
    const checked = recipe ? { link: recipe } : checkLink(link);
    if ("error" in checked) {
      console.warn(`[deep-link] ignored a orvanebot://new-thread link: ${checked.error}`);
      this.#reportFailure("The link can't start a thread", ADVICE[checked.error] ?? ADVICE.other);
    } else (recipe ? this.#recipes : this.#links).deliver(checked.link);
  }

  /** Queues links again until the next document subscribes. */
  handleDocumentGone(): void {
    this.#links.handleDocumentGone();
    this.#recipes.handleDocumentGone();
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
