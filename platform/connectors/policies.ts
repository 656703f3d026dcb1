import { COMPUTER_CONNECTOR } from "@shared/this-pc/connector";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";

const policySchema = z.object({
  /** An action, or the beginning of its name followed by "*". */
  match: z.string().min(1).max(200),
  action: z.enum(["always_run", "require_approval"]),
});

export const policiesSchema = z.object({ policies: z.array(policySchema).max(200) });

const recordSchema = policiesSchema.extend({ userId: z.string().optional() });

type Policy = z.infer<typeof policySchema>;

/** The owner of the rules: a project, as one of its people sees it. */
interface Place {
  readonly projectId: string;
  readonly ownerId: string;
}

/**
 * The rules by which a project's connectors run without approval. Its people share them, except those for their own
 * computers: there, everybody decides only for themselves.
 */
export interface Policies {
  of(place: Place, slug: string): readonly Policy[];
  replace(place: Place, slug: string, policies: readonly Policy[]): void;
  /** Whether this action runs without asking the user. The longest match decides; without one, the user is asked. */
  runsUnasked(place: Place, slug: string, action: string): boolean;
}

export function openPolicies(records: OpenCollection): Policies {
  const policies = records("connector-policies", recordSchema);
  const idOf = ({ projectId, ownerId }: Place, slug: string) =>
    slug === COMPUTER_CONNECTOR ? `${projectId}/${slug}/${ownerId}` : `${projectId}/${slug}`;
  const of = (place: Place, slug: string) => policies.get(idOf(place, slug))?.policies ?? [];
  return {
    of,
    replace(place, slug, wanted) {
      const owner = slug === COMPUTER_CONNECTOR && { userId: place.ownerId };
      policies.put(idOf(place, slug), { policies: [...wanted], ...owner });
    },
    runsUnasked(place, slug, action) {
      const [deciding] = of(place, slug)
        .filter(({ match }) => (match.endsWith("*") ? action.startsWith(match.slice(0, -1)) : action === match))
        .toSorted((one, other) => other.match.length - one.match.length);
      return deciding?.action === "always_run";
    },
  };
}
