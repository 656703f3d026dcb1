import { APP_CONFIG } from "@/lib/settings/app-config";
import { cloudApi } from "../platform/cloud-api";
import { undefinedIfNotFound } from "../platform/not-found";
import { jsonResponse } from "../router/responses";
import { registerDelete, registerGet, registerPost } from "../router/router";

/** Routes that register this phone for the platform's push notifications. */
export function registerPushRoutes(): void {
  registerGet("/api/push/status", async () => jsonResponse(await cloudApi.get("/push/status")));

  registerPost("/api/push/devices", async ({ body }) => {
    const { platform, token } = await body();
    await cloudApi.post("/push/devices", { platform, token, app_version: APP_CONFIG.version });
    return jsonResponse({ ok: true });
  });

  registerDelete("/api/push/devices/:token", async ({ params }) => {
    await undefinedIfNotFound(cloudApi.delete(`/push/devices/${encodeURIComponent(params.token)}`));
    return jsonResponse({ ok: true });
  });
}
