import { composeWebhookPrompt } from "@shared/triggers/webhook-prompt";
import "fake-indexeddb/auto";
import { expect, onTestFinished, test, vi } from "vitest";
import type { RoutineRun } from "@/lib/records/routine";
import type { Webhook, WebhookAttempt } from "@/lib/records/webhook";
import { readWebhookCredentials } from "./webhook-credentials";
import { deliveryAge, deliveryLabel, deliveryTone, webhookDeliveries } from "./webhook-deliveries";
import { defaultWebhookName } from "./webhook-editor";
import { webhookCurlCommand, webhookStatus } from "./webhook-status";

const prompt = composeWebhookPrompt("", { task: "Check", type: "push", payload: '{"task":  "Check"}' });
const routineRun = (id: string, scheduledFor: number) =>
  ({ id, webhookId: "w", scheduledFor, prompt, status: "completed" }) as RoutineRun;

test("lists each request once, newest first", () => {
  const attempt = { webhookId: "w", outcome: "accepted" } as const;
  const attempts: WebhookAttempt[] = [
    { ...attempt, id: "a1", receivedAt: 1, runId: "named" },
    { ...attempt, id: "a2", receivedAt: 3, outcome: "rejected", reason: "Broken" },
    { ...attempt, id: "other", receivedAt: 4, webhookId: "x" },
  ];
  const deliveries = webhookDeliveries("w", attempts, [routineRun("named", 1), routineRun("unnamed", 2)]);
  expect(deliveries).toMatchObject([
    { key: "a2", eventName: "Rejected request" },
    { key: "unnamed", eventName: "push", preview: '{"task": "Check"}', outcome: "accepted" },
    { key: "a1", run: { id: "named" } },
  ]);
  const many = Array.from({ length: 45 }, (_, index) => routineRun(`${index}`, index));
  expect(webhookDeliveries("w", [], many)).toHaveLength(30);
});

test.each([
  { delivery: { outcome: "accepted", run: { status: "waiting" } }, label: "Needs you", tone: "accent" },
  { delivery: { outcome: "accepted", run: { status: "missed" } }, label: "Missed", tone: "danger" },
  { delivery: { outcome: "captured" }, label: "Test received", tone: "success" },
  { delivery: { outcome: "duplicate" }, label: "Duplicate", tone: "secondary" },
])("$delivery reads $label", ({ delivery, label, tone }) => {
  const shown = delivery as Parameters<typeof deliveryLabel>[0];
  expect([deliveryLabel(shown), deliveryTone(shown)]).toEqual([label, tone]);
});

test("formats ages, names, states and commands", () => {
  const now = new Date(2026, 4, 4, 12).getTime();
  const ages = [59, 61 * 60, 25 * 3600].map((seconds) => deliveryAge(now - seconds * 1000, now));
  expect(ages).toEqual(["Just now", "1h ago", "May 3"]);
  expect(defaultWebhookName("Sum it up. Then stop.", undefined)).toBe("Sum it up");
  expect(defaultWebhookName(" ", undefined)).toBe("NIBB webhook");
  const webhook = { enabled: false, verifiedAt: 1 } as Webhook;
  expect(webhookStatus(webhook).label).toBe("Ready to enable");
  expect(webhookStatus({ ...webhook, verificationPending: true }).label).toBe("Waiting for test");
  expect(webhookCurlCommand("https://x/'; rm -r '")).toContain(`curl -sS 'https://x/'\\''; rm -r '\\''' --json '{`);
});

test("credentials of an earlier version stay stored until they could be encrypted", async () => {
  const credentials = { w: { endpointUrl: "https://x/", secret: "s", url: "https://x/s" } };
  const stored = new Map([["vym-webhook-credentials", JSON.stringify(credentials)]]);
  let isFull = true;
  vi.stubGlobal("localStorage", {
    getItem: (name: string) => stored.get(name) ?? null,
    setItem(name: string, text: string) {
      if (isFull) throw new Error("The storage is full");
      stored.set(name, text);
    },
    removeItem: (name: string) => stored.delete(name),
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(await readWebhookCredentials()).toEqual(credentials);
  isFull = false;
  expect(await readWebhookCredentials()).toEqual(credentials);
  expect([...stored.keys()]).toEqual(["orvanebot.vym-webhook-credentials"]);
});
