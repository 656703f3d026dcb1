import { z } from "zod";
import type { OpenCollection } from "../records/collection";

const policySchema = z.object({
  /** An action, or the beginning of its name followed by "*". */
  match: z.string().min(1).max(200),
  action: z.enum(["always_run", "require_approval"]),
});

export const policiesSchema = z.object({ policies: z.array(policySchema).max(200) });

type Policy = z.infer<typeof policySchema>;

/** The rules by which a project's connectors run without approval. */
export interface Policies {
  of(projectId: string, slug: string): readonly Policy[];
  replace(projectId: string, slug: string, policies: readonly Policy[]): void;
  /** Whether this action runs without asking the user. The longest match decides; without one, the user is asked. */
  runsUnasked(projectId: string, slug: string, action: string): boolean;
}

export function openPolicies(records: OpenCollection): Policies {
  const policies = records("connector-policies", policiesSchema);
  const of = (projectId: string, slug: string) => policies.get(`${projectId}/${slug}`)?.policies ?? [];
  return {
    of,
    replace: (projectId, slug, wanted) => policies.put(`${projectId}/${slug}`, { policies: [...wanted] }),
    runsUnasked(projectId, slug, action) {
      const [deciding] = of(projectId, slug)
        .filter(({ match }) => (match.endsWith("*") ? action.startsWith(match.slice(0, -1)) : action === match))
        .toSorted((one, other) => other.match.length - one.match.length);
      return deciding?.action === "always_run";
    },
  };
}
