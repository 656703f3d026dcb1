import { escapeHtml } from "@shared/values/escape-html";
import { Hono } from "hono";
import { csrf } from "hono/csrf";
import { webPage } from "../web/page";
import { type App, findApp } from "./apps";
import type { ConnectionLink, ConnectionLinks } from "./connection-links";
import type { Connections } from "./connections";
import { LABEL_LENGTH_MAX, labelProblem } from "./labels";

const DEAD_LINK = webPage(
  "Connect an app",
  "<h1>This page no longer works</h1><p>It was used or replaced, or it has expired. Start again in the app.</p>",
);

/** The page on which a user connects an account of an app to a bot. It stands in for the app's own sign-in page. */
export function connectionPages(
  links: ConnectionLinks,
  connections: Connections,
  /** Returns the bot's name, or undefined if the bot was deleted or the link's creator has lost access to it. */
  botNameFor: (link: ConnectionLink) => string | undefined,
): Hono {
  return new Hono().on(["GET", "POST"], "/connect/:secret", csrf(), async (context) => {
    const link = links.find(context.req.param("secret"));
    const app = link && findApp(link.app);
    const botName = link && botNameFor(link);
    if (!link || !app || !botName) return context.html(DEAD_LINK, 410);
    if (context.req.method !== "POST") return context.html(connectPage(app, botName, link.label));

    const form = await context.req.parseBody();
    const label = link.label || (typeof form.label === "string" ? form.label.trim() : "");
    const problem = labelProblem(connections, link.projectId, app, label);
    if (problem) return context.html(connectPage(app, botName, "", problem), 409);
    links.markUsed(link);
    connections.add({ projectId: link.projectId, app: app.slug, userId: link.userId, label });
    return context.html(connectedPage(app, botName, label));
  });
}

function connectPage({ name }: App, botName: string, label: string, problem = ""): string {
  const account = label
    ? `<p>${escapeHtml(botName)} will know this account as <strong>${escapeHtml(label)}</strong>.</p>`
    : `<label>Account label<input name="label" maxlength="${LABEL_LENGTH_MAX}" placeholder="work, personal…" required autofocus></label>`;
  return webPage(
    `Connect ${name}`,
    `<h1>Connect ${name} to ${escapeHtml(botName)}</h1>
    <p>This page is a stand-in for ${name}. No real account is used and nothing leaves this computer: the account is a
    list of notes that ${escapeHtml(botName)} can read and add to, for everyone who uses this bot.</p>
    ${problem && `<p class="error" role="alert">${escapeHtml(problem)}</p>`}
    <form method="post">${account}<button>Connect</button></form>`,
  );
}

function connectedPage({ name }: App, botName: string, label: string): string {
  return webPage(
    `${name} connected`,
    `<h1>${name} is connected</h1>
    <p>${escapeHtml(botName)} can now use it as <strong>${escapeHtml(label)}</strong>. Close this page and go back to the
    app.</p>`,
  );
}
