import { Hono } from "hono";
import { setCookie } from "hono/cookie";
import { WebSocketServer } from "ws";
import type { Platform, Service } from "../../platform";
import { hostName } from "../../server/hosts";
import { bearerOf } from "../../sign-in/service";
import type { RuntimeRoutes } from "../computer";
import type { ThreadComputer } from "../thread-computer";
import { type ComputerEnv, checkOwnerAccess, destroyOnSignOut } from "./access";
import { PREVIEW_COOKIE, PreviewSignIn } from "./preview-sign-in";
import { isPreviewHost, openPreviews } from "./previews";
import { runtimeRoutes } from "./runtime-routes";
import { rejectUpgrade } from "./sockets";

const TERMINAL_PATH = /^\/v1\/p\/(?<id>[^/]+)\/8000\/zendrel\/pty\/(?<terminalId>[^/]+)\/connect$/;

/** Serves the computers: `/v1/p/<id>/…`, and the previews of their ports on hosts of their own. */
export function serveComputers(
  { authenticate }: Pick<Platform, "authenticate">,
  byId: (id: string) => ThreadComputer | undefined,
  agentRoutes: () => RuntimeRoutes,
): Required<Pick<Service, "openApi" | "handlerForHost" | "upgrade">> {
  const signIn = new PreviewSignIn(authenticate);
  const previews = openPreviews(byId, signIn);
  const terminalSockets = new WebSocketServer({ noServer: true });
  const routes = new Hono();

  routes.post("/p/auth", (context) => {
    const caller = authenticate(bearerOf(context.req.header("authorization")));
    if (!caller) return context.json({ message: "Sign in to Orvane to continue" }, 401);
    const options = { path: "/v1/p/", httpOnly: true, secure: true, sameSite: "None" } as const;
    setCookie(context, PREVIEW_COOKIE, signIn.begin(caller), options);
    return context.json({});
  });
  routes.route("/p/:computerId/8000", runtimeRoutes(authenticate, byId, agentRoutes));
  const previewRoutes = new Hono<ComputerEnv>();
  previewRoutes.all("/:port{[0-9]+}/*", ({ req, env }) => previews.respond(req.raw, env.outgoing));
  routes.route("/p/:computerId", previewRoutes);

  return {
    openApi: routes,
    handlerForHost: (hostName) => (isPreviewHost(hostName) ? (request) => previews.respond(request) : undefined),
    upgrade(request, socket, head) {
      const host = hostName(request);
      const isOurs = host === "127.0.0.1" || isPreviewHost(host);
      if (!isOurs || !URL.canParse(request.url ?? "", `http://${host}`)) return false;
      socket.on("error", () => socket.destroy());
      const address = new URL(request.url ?? "", `http://${host}`);
      const terminal = host === "127.0.0.1" ? TERMINAL_PATH.exec(address.pathname)?.groups : undefined;
      if (!terminal) return previews.connect(request, address, socket, head);
      const caller = authenticate(address.searchParams.get("token") ?? "");
      const access = checkOwnerAccess(byId(terminal.id ?? ""), caller);
      const found = "error" in access ? undefined : access.awake.terminals.get(terminal.terminalId ?? "");
      if (found) {
        destroyOnSignOut(socket, caller);
        terminalSockets.handleUpgrade(request, socket, head, found.connect);
      } else rejectUpgrade(socket, "error" in access ? access.status : 404);
      return true;
    },
  };
}
