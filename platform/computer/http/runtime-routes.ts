import { type Context, Hono } from "hono";
import type { Authenticate } from "../../accounts/signed-in";
import { bearerOf } from "../../sign-in/service";
import type { RuntimeRoutes } from "../computer";
import { ComputerError } from "../computer-error";
import type { ThreadComputer } from "../thread-computer";
import { type ComputerEnv, checkOwnerAccess, destroyOnSignOut } from "./access";
import { fileRoutes } from "./file-routes";
import { programRoutes } from "./program-routes";

/**
 * The runtime routes of a computer, which only its owner may call. Files, terminals and shells are handled here, all
 * others by the agent.
 */
export function runtimeRoutes(
  authenticate: Authenticate,
  byId: (id: string) => ThreadComputer | undefined,
  agentRoutes: () => RuntimeRoutes,
): Hono<ComputerEnv> {
  const routes = new Hono<ComputerEnv>();
  routes.use(async (context, next) => {
    const bearer = bearerOf(context.req.header("authorization")) || (context.req.query("token") ?? "");
    const caller = authenticate(bearer);
    const access = checkOwnerAccess(byId(context.req.param("computerId") ?? ""), caller);
    if ("error" in access) return context.json({ error: access.error }, access.status);
    context.set("caller", caller);
    context.set("computer", access.computer);
    context.set("awake", access.awake);
    return access.computer.keepAwake(next);
  });
  routes.onError((error, context) => {
    if (error instanceof ComputerError) return context.json({ error: error.message }, error.status);
    throw error;
  });
  routes.route("/", fileRoutes());
  routes.route("/", programRoutes());
  routes.all("*", async (context) => {
    closeOnSleep(context);
    destroyOnSignOut(context.env.outgoing, context.var.caller);
    // Cut the path out of the URL, because a route parameter would be decoded. The pattern includes the computer's id,
    // which can also begin with "8000".
    const path = new URL(context.req.url).pathname.replace(/^.*?\/p\/[^/]+\/8000/, "");
    return agentRoutes()(context.var.computer, path || "/", context.req.raw);
  });
  return routes;
}

/** Closes a long-lived response, such as the event stream, when the computer falls asleep. */
function closeOnSleep({ env, var: { awake } }: Context<ComputerEnv>): void {
  const { outgoing } = env;
  awake.connections.add(outgoing);
  outgoing.once("close", () => awake.connections.delete(outgoing));
}
