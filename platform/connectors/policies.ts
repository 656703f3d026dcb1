import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";

const policySchema = z.object({
  /** The name of an action, or a prefix followed by "*". */
  match: z.string().min(1).max(200),
  action: z.enum(["always_run", "require_approval"]),
});

export const policiesSchema = z.object({ policies: z.array(policySchema).max(200) });

const recordSchema = policiesSchema.extend({ userId: z.string().optional() });

type Policy = z.infer<typeof policySchema>;

/** Whose rules apply: those of the project, or for calls to paired computers those of the user. */
interface Place {
  readonly projectId: string;
  readonly ownerId: string;
}

/**
 * The rules that allow a project's connectors to run without approval. All people of the project share them, except the
 * rules for their own computers.
 */
export interface Policies {
  of(place: Place, slug: string): readonly Policy[];
  replace(place: Place, slug: string, policies: readonly Policy[]): void;
  /**
   * Whether this action may run without the user's approval. The longest matching rule applies; without a match,
   * approval is needed.
   */
  mayRunWithoutApproval(place: Place, slug: string, action: string): boolean;
}

export function openPolicies(records: OpenCollection): Policies {
  const policies = records("connector-policies", recordSchema);
  // Encode the slug, which comes from the request's URL: with a slash in it, "my-computer/<user id>" would address
  // another person's rules.
  const idOf = ({ projectId, ownerId }: Place, slug: string) =>
    slug === COMPUTER_CONNECTOR_SLUG ? `${projectId}/${slug}/${ownerId}` : `${projectId}/${encodeURIComponent(slug)}`;
  const policiesFor = (place: Place, slug: string) => policies.get(idOf(place, slug))?.policies ?? [];
  return {
    of: policiesFor,
    replace(place, slug, wanted) {
      const owner = slug === COMPUTER_CONNECTOR_SLUG && { userId: place.ownerId };
      policies.put(idOf(place, slug), { policies: [...wanted], ...owner });
    },
    mayRunWithoutApproval(place, slug, action) {
      const [deciding] = policiesFor(place, slug)
        .filter(({ match }) => (match.endsWith("*") ? action.startsWith(match.slice(0, -1)) : action === match))
        .toSorted((one, other) => other.match.length - one.match.length);
      return deciding?.action === "always_run";
    },
  };
}
