import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import { escapeHtml, webPage } from "../web/page";

const mailSchema = z.object({
  to: z.string(),
  subject: z.string(),
  text: z.string(),
  /** The sign-in code, for programs that read the outbox. */
  code: z.string().nullable(),
  at: z.string(),
});

const keptMailSchema = mailSchema.extend({ id: z.string() });

export type Mail = z.infer<typeof mailSchema>;

const MAILS_KEPT = 200;

/** Collects the platform's mails, which are never really sent. */
export interface Outbox {
  send(mail: Omit<Mail, "at">): void;
  /** Newest first. */
  mails(): Mail[];
}

export function openOutbox(records: OpenCollection): Outbox {
  const stored = records("outbox", keptMailSchema);
  return {
    send(mail) {
      const id = crypto.randomUUID();
      stored.put(id, { ...mail, id, at: new Date().toISOString() });
      for (const old of stored.values().slice(0, -MAILS_KEPT)) stored.remove(old.id);
    },
    mails: () =>
      stored
        .values()
        .reverse()
        .map(({ id: _, ...mail }) => mail),
  };
}

export function outboxPage(mails: Mail[]): string {
  const rows = mails.map(
    (mail) => `<article>
      <header><strong>${escapeHtml(mail.subject)}</strong><time>${escapeHtml(mail.at)}</time></header>
      <p class="quiet">To ${escapeHtml(mail.to)}</p>
      ${mail.code ? `<p class="code">${escapeHtml(mail.code)}</p>` : ""}
      <p>${escapeHtml(mail.text)}</p>
    </article>`,
  );
  const empty = `<p class="quiet">No mail yet. Ask for a sign-in code in the app, then load this page again.</p>`;
  return webPage("Outbox", `<h1>Outbox</h1>${rows.join("") || empty}`);
}
