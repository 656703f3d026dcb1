import { z } from "zod";
import type { WorkspaceCommit } from "@/lib/records/bot-profile";
import { cloudApi } from "../platform/cloud-api";
import { bareOrWrappedList, optionalFlag, optionalText } from "../platform/lenient-fields";
import { HttpError, jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";
import { botIdOf } from "../runtime/bots/bot-record";
import { loadBot } from "../runtime/bots/load-bots";

const DEFAULT_LIMIT = 40;
const MAX_LIMIT = 100;
const AGENT_AUTHOR = /zendrel|orvane|opencode|agent|bot/i;

/** Routes for the history of a bot's repository. */
export function registerCommitRoutes(): void {
  registerGet("/api/bots/:id/commits", async ({ params, url }) => {
    const projectId = botIdOf(await loadBot(params.id));
    const wholeNumber = (name: string) => Math.trunc(Number(url.searchParams.get(name)));
    const limit = Math.min(Math.max(wholeNumber("limit") || DEFAULT_LIMIT, 1), MAX_LIMIT);
    const skip = Math.max(wholeNumber("skip") || 0, 0);
    const response = await cloudApi.get(`/projects/${projectId}/commits?limit=${limit}&skip=${skip}`);
    const commits = bareOrWrappedList("commits", commitSchema).parse(response).map(commitSummary);
    const page = pageSchema.parse(response);
    return jsonResponse({ commits, hasMore: page.has_more ?? page.hasMore ?? commits.length === limit });
  });

  registerGet("/api/bots/:id/commits/:sha/diff", async ({ params }) => {
    const projectId = botIdOf(await loadBot(params.id));
    if (!/^[0-9a-f]{7,40}$/i.test(params.sha)) throw new HttpError("Not a commit");
    const { hash, ...diff } = diffSchema.parse(await cloudApi.get(`/projects/${projectId}/commits/${params.sha}/diff`));
    return jsonResponse({ sha: hash ?? params.sha, ...diff });
  });
}

const commitSchema = z.object({
  sha: optionalText,
  hash: optionalText,
  subject: optionalText,
  message: optionalText,
  author_name: optionalText,
  author_email: optionalText,
  authored_at: optionalText,
});

const pageSchema = z.object({ has_more: optionalFlag, hasMore: optionalFlag }).catch({});

const diffSchema = z.object({
  hash: optionalText,
  parent: z.string().nullable().catch(null),
  patch: z.string().catch(""),
  files: z.array(z.unknown()).catch([]),
});

function commitSummary(commit: z.infer<typeof commitSchema>): WorkspaceCommit {
  const sha = commit.sha ?? commit.hash ?? "";
  return {
    sha,
    short: sha.slice(0, 7),
    subject: (commit.subject ?? commit.message ?? "").split("\n", 1)[0] ?? "",
    authorName: commit.author_name ?? null,
    authoredAt: commit.authored_at ?? null,
    byAgent: AGENT_AUTHOR.test(`${commit.author_name ?? ""} ${commit.author_email ?? ""}`),
  };
}
