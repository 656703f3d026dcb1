import { Hono, type MiddlewareHandler } from "hono";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { Platform, Service } from "../platform";
import type { InProject } from "../projects/project-routes";
import { openEncryption } from "../records/encryption";
import { jsonBody } from "../server/json-body";

const PATH = "/connectors/projects/:projectId/connectors";

const mcpServer = z.object({
  slug: z.string().regex(/^[a-z0-9_-]{1,64}$/),
  name: z.string().trim().min(1).max(200),
  provider: z.literal("mcp"),
  url: z.url({ protocol: /^https?$/ }),
  transport: z.enum(["http", "sse"]).default("http"),
  headers: z.record(z.string(), z.string()).default({}),
});

/** The values of `headers` are encrypted. */
const connectorSchema = mcpServer.extend({ projectId: z.string() });

/** The service for the connectors that a project declares. Header values are accepted but never returned. */
export function openConnectors(
  { records, folder }: Pick<Platform, "records" | "folder">,
  requireProject: MiddlewareHandler<InProject>,
): Service {
  const connectors = records("connectors", connectorSchema);
  const { encrypt } = openEncryption(folder);
  const routes = new Hono<InProject>();
  routes.use("/connectors/projects/:projectId/*", requireProject);

  routes.get(PATH, (context) => {
    const declared = connectors.values().filter(({ projectId }) => projectId === context.var.project.projectId);
    return context.json({ connectors: declared.map(describe) });
  });

  /** Declares a connector, or replaces the one with the same slug. */
  routes.post(PATH, jsonBody(mcpServer), (context) => {
    const { projectId } = context.var.project;
    const wanted = context.req.valid("json");
    const headers = Object.fromEntries(Object.entries(wanted.headers).map(([name, value]) => [name, encrypt(value)]));
    const connector = { ...wanted, headers, projectId };
    connectors.put(`${projectId}/${wanted.slug}`, connector);
    return context.json(describe(connector), 201);
  });

  routes.delete(`${PATH}/:slug`, (context) => {
    const isRemoved = connectors.remove(`${context.var.project.projectId}/${context.req.param("slug")}`);
    return isRemoved ? context.json({}) : context.json({ message: "There is no such connector" }, 404);
  });

  return { api: new Hono<SignedIn>().route("/", routes) };
}

function describe({ slug, name, provider, url, transport, headers }: z.infer<typeof connectorSchema>): object {
  const secretSet = Object.keys(headers).length > 0;
  return { slug, name, provider, url, transport, status: "ready", secretSet, credentialSource: "shared" };
}
