import { type Context, Hono } from "hono";
import type { Authenticate } from "../../accounts/signed-in";
import { bearerOf } from "../../sign-in/service";
import type { RuntimeRoutes } from "../computer";
import { Problem } from "../problem";
import type { ThreadComputer } from "../thread-computer";
import { enterAsOwner, type OnComputer } from "./door";
import { fileRoutes } from "./file-routes";
import { programRoutes } from "./program-routes";

/** The owner-only runtime routes of a computer. Files, terminals and shells are served here, the rest by the agent. */
export function runtimeRoutes(
  authenticate: Authenticate,
  byId: (id: string) => ThreadComputer | undefined,
  agentRoutes: () => RuntimeRoutes,
): Hono<OnComputer> {
  const routes = new Hono<OnComputer>();
  routes.use(async (context, next) => {
    const bearer = bearerOf(context.req.header("authorization")) || (context.req.query("token") ?? "");
    const userId = authenticate(bearer)?.person.userId;
    const entered = enterAsOwner(byId(context.req.param("computerId") ?? ""), userId);
    if ("error" in entered) return context.json({ error: entered.error }, entered.status);
    context.set("computer", entered.computer);
    context.set("awake", entered.awake);
    return entered.computer.keepAwake(next);
  });
  routes.onError((problem, context) => {
    if (problem instanceof Problem) return context.json({ error: problem.message }, problem.status);
    throw problem;
  });
  routes.route("/", fileRoutes());
  routes.route("/", programRoutes());
  routes.all("*", async (context) => {
    endWithSleep(context);
    const path = new URL(context.req.url).pathname.replace(/^.*?\/8000/, "");
    return agentRoutes()(context.var.computer, path || "/", context.req.raw);
  });
  return routes;
}

/** Closes a long-lived response, such as the event stream, when the computer falls asleep. */
function endWithSleep({ env, var: { awake } }: Context<OnComputer>): void {
  const { outgoing } = env;
  awake.connections.add(outgoing);
  outgoing.once("close", () => awake.connections.delete(outgoing));
}
