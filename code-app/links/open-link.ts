import type { BotTarget } from "@shared/code/desktop-modules";
import { isUuid } from "@shared/links/new-thread-link";

export const ORVANE_DEEP_LINK_EVENT = "orvane-deep-link";

/** Parses `orvane-ide://open?project=…`, which can have either a `session` or a `folder`. */
export function parseOpenLink(link: string): (BotTarget & { readonly folder: string | null }) | null {
  const query = /^orvane-ide:\/\/open\/?\?([^#]*)/.exec(link)?.[1];
  const values = new URLSearchParams(query);
  const [project, session, folder] = [values.get("project"), values.get("session"), values.get("folder")];
  if (!isUuid(project) || (session !== null && (!isUuid(session) || folder !== null))) return null;
  return { project: project.toLowerCase(), session: session?.toLowerCase() ?? null, folder };
}
