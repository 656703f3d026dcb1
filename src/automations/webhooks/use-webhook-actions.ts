import { useState } from "react";
import { useLoading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Webhook } from "@/lib/records/webhook";
import { useDispatch } from "@/store";
import { useBriefValue } from "@/ui";
import {
  forgetWebhookCredential,
  isWebhookCredential,
  readWebhookCredentials,
  saveWebhookCredential,
  type WebhookCredential,
  type WebhookCredentials,
} from "./webhook-credentials";
import { webhookCurlCommand } from "./webhook-status";

const COPIED_SHOWN_MS = 1800;

export interface WebhookActions {
  /** Undefined until the stored credentials have been read. */
  readonly credentials: WebhookCredentials | undefined;
  readonly running: { readonly webhookId: string; readonly action: "toggle" | "delete" | "command" } | undefined;
  readonly error: string;
  /** The webhook whose command was just copied. */
  readonly copiedId: string | undefined;
  clearError(): void;
  storeCredential(webhookId: string, credential: WebhookCredential): void;
  toggle(webhook: Webhook): Promise<void>;
  remove(webhook: Webhook): Promise<void>;
  /** Copies the webhook's terminal command. Creates a new private URL if this device has none or `rotates` is set. */
  copyCommand(webhook: Webhook, rotates: boolean): Promise<void>;
}

export function useWebhookActions(): WebhookActions {
  const dispatch = useDispatch();
  const { loaded, replace } = useLoading(readWebhookCredentials);
  const credentials = loaded.value;
  const request = useAction();
  const [running, setRunning] = useState<WebhookActions["running"]>();
  const [copiedId, showCopied] = useBriefValue<string>(COPIED_SHOWN_MS);

  function runAction({ id, name }: Webhook, action: "toggle" | "delete" | "command", work: () => Promise<void>) {
    const start = () => {
      setRunning({ webhookId: id, action });
      return work();
    };
    return request.run(start, undefined, { title: name });
  }

  function storeCredential(webhookId: string, credential: WebhookCredential) {
    replace({ ...credentials, [webhookId]: credential });
    void saveWebhookCredential(webhookId, credential);
  }

  async function rotateCredential({ id }: Webhook): Promise<WebhookCredential> {
    const response = await fetchLocalApi<{ webhook: Webhook; credential?: unknown }>(`${webhookPath(id)}/rotate`, {
      method: "POST",
    });
    dispatch({ type: "webhookPatched", webhook: response.webhook });
    const { credential } = response;
    if (!isWebhookCredential(credential)) throw new Error("Could not create a terminal command");
    storeCredential(id, credential);
    return credential;
  }

  return {
    credentials,
    running: request.isRunning ? running : undefined,
    error: request.error,
    copiedId,
    clearError: request.clearError,
    storeCredential,
    toggle: (webhook) =>
      runAction(webhook, "toggle", async () => {
        const enabled = !webhook.enabled;
        if (enabled && webhook.verificationPending) {
          throw new Error("Send a request before turning this webhook on");
        }
        const json = { enabled, verificationPending: false };
        const response = await fetchLocalApi<{ webhook: Webhook }>(webhookPath(webhook.id), { method: "PATCH", json });
        dispatch({ type: "webhookPatched", webhook: response.webhook });
      }),
    remove: (webhook) =>
      runAction(webhook, "delete", async () => {
        const { id } = webhook;
        await fetchLocalApi(webhookPath(id), { method: "DELETE" });
        dispatch({ type: "webhookDeleted", webhookId: id });
        replace(await forgetWebhookCredential(id));
      }),
    copyCommand: (webhook, rotates) =>
      runAction(webhook, "command", async () => {
        const known = rotates ? undefined : credentials?.[webhook.id];
        const { url } = known ?? (await rotateCredential(webhook));
        await navigator.clipboard.writeText(webhookCurlCommand(url));
        showCopied(webhook.id);
      }),
  };
}

function webhookPath(webhookId: string): string {
  return `/api/webhooks/${encodeURIComponent(webhookId)}`;
}
