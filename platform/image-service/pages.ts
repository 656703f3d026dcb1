import { escapeHtml } from "@shared/values/escape-html";
import { Hono } from "hono";
import { csrf } from "hono/csrf";
import type { WebUserOf } from "../channels/pages";
import { webPage } from "../web/page";
import { redirectToSignIn } from "../web/web-session";
import type { ServiceKey, ServiceKeys } from "./keys";

export const INTEGRATIONS_PATH = "/quarnel/integrations";

/** The image service's page on which a user creates and revokes API keys. */
export function integrationsPage(keys: ServiceKeys, userOf: WebUserOf): Hono {
  return new Hono().on(["GET", "POST"], INTEGRATIONS_PATH, csrf(), async (context) => {
    const user = await userOf(context);
    if (!user) return redirectToSignIn(context);
    const { userId } = user;
    if (context.req.method !== "POST") return context.html(page(keys.ofUser(userId)));
    const { revoke } = await context.req.parseBody();
    if (typeof revoke === "string") {
      keys.revoke(userId, revoke);
      return context.redirect(INTEGRATIONS_PATH, 303);
    }
    const created = keys.create(userId);
    context.header("cache-control", "no-store");
    return context.html(page(keys.ofUser(userId), created));
  });
}

function page(keys: readonly ServiceKey[], created?: string): string {
  const shown = created
    ? `<p role="status">Copy this key now. It is not shown again.</p><p><code>${escapeHtml(created)}</code></p>`
    : "";
  const rows = keys.map(({ keyId, ending, createdAt }) => {
    const date = new Date(createdAt).toLocaleDateString("en", { dateStyle: "medium" });
    return `<article><header><span><code>…${escapeHtml(ending)}</code> <span class="quiet">Created ${date}</span></span>
      <form method="post"><button name="revoke" value="${escapeHtml(keyId)}" aria-label="Revoke the key that ends in ${escapeHtml(ending)}">Revoke</button></form></header></article>`;
  });
  return webPage(
    "Quarnel integrations",
    `<h1>Integrations</h1>
    <p>This page is a stand-in for Quarnel. Its keys connect a bot, and every picture is an abstract one.</p>
    ${shown}
    <form method="post"><button>Create an API key</button></form>
    ${rows.join("")}`,
  );
}
