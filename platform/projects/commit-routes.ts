import { type Context, Hono } from "hono";
import { z } from "zod";
import type { RepositoryKey } from "../workspace/commits";
import type { Workspaces } from "../workspace/workspaces";
import type { InProject } from "./project-routes";

const PATH = "/projects/:projectId/commits";

const pageQuery = z.object({
  limit: z.coerce.number().int().min(1).max(100).catch(40),
  skip: z.coerce.number().int().min(0).catch(0),
});

export function commitRoutes({ readRepository }: Workspaces): Hono<InProject> {
  const routes = new Hono<InProject>();

  routes.get(PATH, async (context) => {
    const { limit, skip } = pageQuery.parse(context.req.query());
    const end = skip + limit;
    const log = await readRepository(ownRepository(context), (repository) => repository.log(end + 1));
    return context.json({
      commits: log.slice(skip, end).map(({ sha, message, author }) => ({
        sha,
        message: message.trimEnd(),
        author_name: author.name,
        author_email: author.email,
        authored_at: new Date(author.timestamp * 1000).toISOString(),
      })),
      has_more: log.length > end,
    });
  });

  routes.get(`${PATH}/:sha{[0-9a-fA-F]+}/diff`, (context) =>
    readRepository<Response>(ownRepository(context), async (repository) => {
      const commit = await repository.find(context.req.param("sha").toLowerCase());
      if (!commit) return context.json({ message: "There is no such commit" }, 404);
      const files = await repository.diff(commit);
      return context.json({
        hash: commit.sha,
        parent: commit.parent[0] ?? null,
        patch: files.map(({ patch }) => patch).join(""),
        files: files.map(({ path, status }) => ({ path, status })),
      });
    }),
  );

  return routes;
}

function ownRepository({ var: { project, user } }: Context<InProject>): RepositoryKey {
  return { projectId: project.projectId, ownerId: user.userId };
}
