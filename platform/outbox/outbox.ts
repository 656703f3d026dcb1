import { randomBytes, timingSafeEqual } from "node:crypto";
import { escapeHtml } from "@shared/values/escape-html";
import { Hono } from "hono";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import { webPage } from "../web/page";

const mailSchema = z.object({
  to: z.string(),
  subject: z.string(),
  text: z.string(),
  /** The sign-in code in the mail, for programs that read the outbox. */
  code: z.string().nullable(),
  link: z.string().optional(),
  at: z.string(),
});

const storedMailSchema = mailSchema.extend({ id: z.string() });

type Mail = z.infer<typeof mailSchema>;

const notificationSchema = z.object({
  /** The push token, which identifies the phone. */
  token: z.string(),
  title: z.string(),
  data: z.record(z.string(), z.string()),
});

const storedNotificationSchema = notificationSchema.extend({ id: z.string() });

type PushNotification = z.infer<typeof notificationSchema>;

/** How many mails and how many notifications are stored. */
const MAX_KEPT = 200;

/** Collects the platform's mails and push notifications, which are never actually sent. */
export interface Outbox {
  send(mail: Omit<Mail, "at">): void;
  /** Returns the mails, newest first. */
  mails(): Mail[];
  notify(notification: PushNotification): void;
  /** Returns the notifications, newest first. */
  notifications(): PushNotification[];
}

export function openOutbox(records: OpenCollection): Outbox {
  const stored = records("outbox", storedMailSchema);
  const pushed = records("outbox-push", storedNotificationSchema);
  return {
    send(mail) {
      const id = crypto.randomUUID();
      stored.put(id, { ...mail, id, at: new Date().toISOString() });
      for (const old of stored.values().slice(0, -MAX_KEPT)) stored.remove(old.id);
    },
    notify(notification) {
      const id = crypto.randomUUID();
      pushed.put(id, { ...notification, id });
      for (const old of pushed.values().slice(0, -MAX_KEPT)) pushed.remove(old.id);
    },
    notifications: () =>
      pushed
        .values()
        .reverse()
        .map(({ id: _, ...notification }) => notification),
    mails: () =>
      stored
        .values()
        .reverse()
        .map(({ id: _, ...mail }) => mail),
  };
}

/**
 * Serves the outbox at a secret path, which is stored in the data folder. The path must be secret because the outbox
 * contains sign-in codes and every user of this computer can access the platform's port.
 */
export function serveOutbox(records: OpenCollection, outbox: Outbox): { readonly path: string; readonly routes: Hono } {
  const secrets = records("outbox-secret", z.string());
  const secret = secrets.get("path") ?? randomBytes(16).toString("hex");
  secrets.put("path", secret);
  const routes = new Hono();
  routes.use("/outbox/:secret{[0-9a-f]{32}}/*", (context, next) => {
    if (!timingSafeEqual(Buffer.from(context.req.param("secret")), Buffer.from(secret))) {
      return Promise.resolve(context.notFound());
    }
    context.header("cache-control", "no-store");
    return next();
  });
  routes.get("/outbox/:secret{[0-9a-f]{32}}", (context) => {
    const wantsJson = context.req.header("accept")?.includes("application/json");
    return wantsJson ? context.json(outbox.mails()) : context.html(outboxPage(outbox.mails()));
  });
  routes.get("/outbox/:secret{[0-9a-f]{32}}/push", (context) => context.json(outbox.notifications()));
  return { path: `/outbox/${secret}`, routes };
}

function outboxPage(mails: Mail[]): string {
  const rows = mails.map(
    (mail) => `<article>
      <header><strong>${escapeHtml(mail.subject)}</strong><time>${escapeHtml(mail.at)}</time></header>
      <p class="quiet">To ${escapeHtml(mail.to)}</p>
      ${mail.code ? `<p class="code">${escapeHtml(mail.code)}</p>` : ""}
      <p>${escapeHtml(mail.text)}</p>
      ${mail.link ? `<p><a href="${escapeHtml(mail.link)}">${escapeHtml(mail.link)}</a></p>` : ""}
    </article>`,
  );
  const empty = `<p class="quiet">No mail yet. Ask for a sign-in code in the app, then load this page again.</p>`;
  return webPage("Outbox", `<h1>Outbox</h1>${rows.join("") || empty}`);
}
