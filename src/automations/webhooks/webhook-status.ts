import type { Webhook } from "@/lib/records/webhook";
import type { Tone } from "@/ui/tone";

export interface WebhookStatus {
  readonly label: string;
  readonly tone: Tone | "secondary";
  readonly isPulsing?: boolean;
}

export function webhookStatus({ verificationPending, verifiedAt, enabled }: Webhook): WebhookStatus {
  if (verificationPending) return { label: "Waiting for test", tone: "accent", isPulsing: true };
  if (verifiedAt && !enabled) return { label: "Ready to enable", tone: "warning" };
  return enabled ? { label: "Active", tone: "success" } : { label: "Paused", tone: "secondary" };
}

/** A terminal command that sends a sample task to a webhook. */
export function webhookCurlCommand(url: string): string {
  const body = { task: "A customer wrote: This app saved me hours. Write a short thank-you reply." };
  return `curl -sS ${shellQuoted(url)} --json ${shellQuoted(JSON.stringify(body))}`;
}

function shellQuoted(text: string): string {
  return `'${text.replaceAll("'", `'\\''`)}'`;
}
