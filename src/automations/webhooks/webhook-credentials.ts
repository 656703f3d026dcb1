import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { deleteSecret, readSecret, writeSecret } from "@/lib/session/secrets";
import { readStoredText, removeStored } from "@/lib/storage/stored";

/**
 * What a sender needs to call a webhook. The platform returns it only once per private URL, so it is kept as an
 * encrypted secret.
 */
export interface WebhookCredential {
  readonly endpointUrl: string;
  readonly secret: string;
  /** The private URL that requests are posted to. */
  readonly url: string;
}

/** The credentials on this device, by webhook id. */
export type WebhookCredentials = Readonly<Record<string, WebhookCredential>>;

const WEBHOOK_CREDENTIALS_KEY = "vym-webhook-credentials";

const text = z.string().min(1);
const credentialSchema = z.object({ endpointUrl: text, secret: text, url: text });

/** The last write. Changes run in sequence, so that each one starts from the result of the previous one. */
let lastChange: Promise<unknown> = Promise.resolve();

export function isWebhookCredential(value: unknown): value is WebhookCredential {
  return credentialSchema.safeParse(value).success;
}

export function readWebhookCredentials(): Promise<WebhookCredentials> {
  return updateCredentials((credentials) => credentials);
}

export function saveWebhookCredential(webhookId: string, credential: WebhookCredential): Promise<WebhookCredentials> {
  return updateCredentials((credentials) => ({ ...credentials, [webhookId]: credential }));
}

export function forgetWebhookCredential(webhookId: string): Promise<WebhookCredentials> {
  return updateCredentials(({ [webhookId]: _, ...others }) => others);
}

/** Never rejects: an unreadable store counts as empty, and a failed write is ignored. */
function updateCredentials(edit: (credentials: WebhookCredentials) => WebhookCredentials): Promise<WebhookCredentials> {
  const result = lastChange.then(async () => {
    const secret = await readSecret(WEBHOOK_CREDENTIALS_KEY);
    const unencrypted = readStoredText(WEBHOOK_CREDENTIALS_KEY);
    const before = { ...parseCredentials(unencrypted), ...parseCredentials(secret) };
    const after = edit(before);
    if (after !== before || unencrypted !== undefined) {
      const isEmpty = Object.keys(after).length === 0;
      const isStored = isEmpty || (await writeSecret(WEBHOOK_CREDENTIALS_KEY, JSON.stringify(after)));
      if (isEmpty) await deleteSecret(WEBHOOK_CREDENTIALS_KEY);
      if (isStored) removeStored(WEBHOOK_CREDENTIALS_KEY);
    }
    return after;
  });
  lastChange = result;
  return result;
}

function parseCredentials(stored: string | undefined): WebhookCredentials {
  const entries = z.record(z.string(), z.unknown()).safeParse(tryParseJson(stored ?? "")).data ?? {};
  return Object.fromEntries(
    Object.entries(entries).flatMap(([id, value]) => (isWebhookCredential(value) ? [[id, value]] : [])),
  );
}
