import { Hono } from "hono";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import { BLOCKED_PORTS } from "../computer/http/previews";
import { jsonBody } from "../server/json-body";
import type { Share, ShareRecords } from "./share-records";
import { proxyPathOf } from "./shared-sites";

const label = z.string().trim().min(1).max(200).optional();

const newShare = z.object({
  preview: z
    .object({ port: z.int().min(1).max(65_535), path: z.string().startsWith("/").default("/"), label })
    .optional(),
  label,
  mode: z.enum(["view", "interactive"]).default("view"),
  expires_at: z.iso.datetime({ offset: true }).nullish(),
});

/** The owner's routes. The projects service has already checked that the caller owns the session. */
export function shareRoutes(shares: ShareRecords, onRevoked: () => void): Hono<SignedIn> {
  const routes = new Hono<SignedIn>();
  const all = "/projects/:projectId/sessions/:sessionId/public-shares";

  routes.get(all, (context) =>
    context.json({ shares: shares.ofSession(context.req.param("sessionId")).map(describeShare) }),
  );

  routes.post(all, jsonBody(newShare), (context) => {
    const { preview, label, mode, expires_at } = context.req.valid("json");
    if (preview && BLOCKED_PORTS.includes(preview.port)) {
      return context.json({ message: `Port ${preview.port} belongs to the computer itself and cannot be shared` }, 400);
    }
    const share = shares.add({
      sessionId: context.req.param("sessionId"),
      label: preview ? (preview.label ?? `localhost:${preview.port}`) : (label ?? "Conversation"),
      site: preview && { port: preview.port, path: preview.path },
      mode,
      expiresAt: expires_at ?? null,
    });
    return context.json({ share: describeShare(share) }, 201);
  });

  routes.delete(`${all}/:shareId`, (context) => {
    const share = shares.byId(context.req.param("shareId"));
    if (share?.sessionId !== context.req.param("sessionId")) {
      return context.json({ message: "There is no such share" }, 404);
    }
    shares.revoke(share);
    onRevoked();
    return context.json({});
  });

  return routes;
}

function describeShare({ shareId, label, site, mode, createdAt, expiresAt, revokedAt }: Share): object {
  return {
    share_id: shareId,
    label,
    resource_type: site ? "preview" : "session",
    port: site?.port ?? null,
    path: site?.path ?? null,
    proxy_path: site && proxyPathOf(site),
    mode,
    created_at: createdAt,
    expires_at: expiresAt,
    revoked_at: revokedAt,
  };
}
