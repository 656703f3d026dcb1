import { escapeHtml } from "@shared/values/escape-html";
import { type Context, Hono } from "hono";
import { csrf } from "hono/csrf";
import type { User } from "../accounts/users";
import type { Project } from "../projects/project-records";
import type { Projects } from "../projects/service";
import { webPage } from "../web/page";
import { redirectToSignIn } from "../web/web-session";
import type { Installations } from "./installations";

const PATH = "/projects/:projectId/settings/channels";

/** The channels that are connected on the web site. The voice channel is connected in the app, with an API key. */
const CHANNELS = [
  { channel: "slack", name: "Slack", details: { workspaceName: "Local stand-in workspace" } },
  { channel: "inkbox", name: "Inkbox", details: { handle: "local-stand-in" } },
] as const;

const NO_SUCH_BOT = webPage("Channels", "<h1>There is no such bot</h1><p>It is not in this account.</p>");

/** Returns the user who is signed in on the web site. */
export type WebUserOf = (context: Context) => Promise<User | undefined>;

/** The web page on which a user marks a bot's channels as connected. */
export function channelPages(
  installations: Installations,
  findProject: Projects["findForUser"],
  userOf: WebUserOf,
): Hono {
  return new Hono().on(["GET", "POST"], PATH, csrf(), async (context) => {
    const user = await userOf(context);
    if (!user) return redirectToSignIn(context, context.req.path);
    const project = findProject(context.req.param("projectId"), user);
    if (!project) return context.html(NO_SUCH_BOT, 404);
    if (context.req.method !== "POST") return context.html(channelsPage(project, installations));

    const { projectId } = project;
    const form = await context.req.parseBody();
    const wanted = CHANNELS.find(({ channel }) => channel === form.connect);
    const unwanted = installations.find(projectId, String(form.disconnect));
    if (wanted) installations.connect({ projectId, channel: wanted.channel, details: wanted.details });
    if (unwanted) installations.disconnect(unwanted);
    return context.redirect(context.req.path, 303);
  });
}

function channelsPage({ projectId, name: botName }: Project, installations: Installations): string {
  const rows = CHANNELS.map(({ channel, name }) => {
    const [state, action, label] = installations.find(projectId, channel)
      ? ["Connected", "disconnect", "Disconnect"]
      : ["Not connected", "connect", "Connect"];
    return `<article><header><strong>${name}</strong><span class="quiet">${state}</span>
      <form method="post"><button name="${action}" value="${channel}">${label} ${name}</button></form></header></article>`;
  });
  return webPage(
    "Channels",
    `<h1>Channels of ${escapeHtml(botName)}</h1>
    <p>This page is a stand-in. It marks a channel as connected, but no message travels through it.</p>
    ${rows.join("")}
    <p class="quiet">Sonvik is connected in the app, with any key of 16 or more characters.</p>`,
  );
}
