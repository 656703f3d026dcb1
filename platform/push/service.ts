import { Hono } from "hono";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { Outbox } from "../outbox/outbox";
import type { Platform, Service } from "../platform";
import { jsonBody } from "../server/json-body";

const newDevice = z.object({
  platform: z.enum(["android", "ios"]),
  token: z.string().min(1).max(4096),
  app_version: z.string().max(100).default(""),
});

const deviceSchema = newDevice.extend({ userId: z.string() });

export interface Push extends Service {
  /** Notifies all phones of these users. `data` determines what the phone app opens. */
  notify(userIds: readonly string[], title: string, data: Readonly<Record<string, string>>): void;
}

/** The service for push notifications. It only adds them to the outbox instead of sending them to phones. */
export function openPush({ records }: Platform, outbox: Outbox): Push {
  const devices = records("push-devices", deviceSchema);
  const api = new Hono<SignedIn>();

  api.get("/push/status", (context) => context.json({ enabled: true }));

  // Reassign a known phone to the user who signed in on it last.
  api.post("/push/devices", jsonBody(newDevice), (context) => {
    const device = context.req.valid("json");
    devices.put(device.token, { ...device, userId: context.var.user.userId });
    return context.json({ ok: true }, 201);
  });

  api.delete("/push/devices/:token", (context) => {
    const token = context.req.param("token");
    if (devices.get(token)?.userId === context.var.user.userId) devices.remove(token);
    return context.json({ ok: true });
  });

  return {
    api,
    notify(userIds, title, data) {
      for (const { token, userId } of devices.values()) {
        if (userIds.includes(userId)) outbox.notify({ token, title, data });
      }
    },
  };
}
