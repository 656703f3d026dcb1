import { escapeHtml } from "@shared/values/escape-html";
import { type Context, Hono } from "hono";
import type { Agents } from "../agent/agents";
import type { ThreadComputers } from "../computer/computers";
import type { Platform, Service } from "../platform";
import type { Projects, Thread } from "../projects/service";
import { conversationPage } from "../web/conversation-page";
import { webPage } from "../web/page";
import { redirectToSignIn, type WebSessions } from "../web/web-session";
import { openShareRecords } from "./share-records";
import { shareRoutes } from "./share-routes";
import { LINK_GONE, openSharedSites } from "./shared-sites";

const PAGE_HEADERS = {
  "content-security-policy": "default-src 'none'; style-src 'unsafe-inline'",
  "referrer-policy": "no-referrer",
  "cache-control": "no-store",
};

/** The service that shows a thread outside the app: public links, and the read-only pages of a conversation. */
export function openShares(
  { records }: Pick<Platform, "records">,
  webSessions: Pick<WebSessions, "userIdOf">,
  { findThread }: Pick<Projects, "findThread">,
  computers: Pick<ThreadComputers, "byId">,
  agents: Pick<Agents, "history">,
): Service {
  const shares = openShareRecords(records, findThread);
  const { closeEnded, ...sites } = openSharedSites(shares, computers.byId);
  const pages = new Hono();

  pages.get("/share/:shareId", (context) => {
    const share = shares.byId(context.req.param("shareId"));
    // A shared site does not give access to the conversation.
    if (!share || share.site) return notFoundPage(context, LINK_GONE, 404);
    const thread = shares.threadOf(share);
    return thread ? conversationResponse(context, thread) : notFoundPage(context, LINK_GONE, 410);
  });

  pages.get("/projects/:projectId/sessions/:sessionId", async (context) => {
    const userId = await webSessions.userIdOf(context);
    if (!userId) return redirectToSignIn(context);
    const thread = findThread(context.req.param("sessionId"));
    const isOwn = thread?.ownerId === userId && thread.projectId === context.req.param("projectId");
    return isOwn
      ? conversationResponse(context, thread)
      : notFoundPage(context, "Your account has no such thread.", 404);
  });

  return { ...sites, api: shareRoutes(shares, closeEnded), pages };

  function conversationResponse(context: Context, thread: Thread): Response {
    const history = thread.conversationId ? agents.history(thread.conversationId) : [];
    return context.html(conversationPage(thread, history), 200, PAGE_HEADERS);
  }
}

function notFoundPage(context: Context, text: string, status: 404 | 410): Response {
  return context.html(webPage("Not found", `<h1>Not found</h1><p>${escapeHtml(text)}</p>`), status, PAGE_HEADERS);
}
