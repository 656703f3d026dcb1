import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";

/** An enrolment that holds now, whether or not the organisation can be reached this minute. */
export interface OrganizationState {
  readonly name: string;
  readonly branding: unknown;
}

const LONGEST_TIMER_MS = 2 ** 31 - 1;

const enrolment = z.object({
  status: z.enum(["connected", "unavailable"]),
  organization: z.object({ name: z.string() }),
  expiresAt: z.number(),
  branding: z.unknown().optional(),
});

/** Hands over each state of the enrolment, and undefined once it is over, until the returned function is called. */
export function watchOrganization(changed: (state: OrganizationState | undefined) => void): () => void {
  const bridge = desktopBridge();
  const organization = bridge?.remoteClient?.active ? undefined : bridge?.organization;
  if (!organization) return () => {};

  let isWatching = true;
  let wasTold = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const take = (state: unknown) => {
    clearTimeout(timer);
    const current = enrolment.safeParse(state).data;
    const timeLeft = (current?.expiresAt ?? 0) - Date.now();
    if (!current || timeLeft <= 0) return changed(undefined);
    timer = setTimeout(() => take(state), Math.min(timeLeft, LONGEST_TIMER_MS));
    changed({ name: current.organization.name, branding: current.branding });
  };

  const stopListening = organization.onState((state) => {
    wasTold = true;
    take(state);
  });
  organization.state().then(
    (state) => {
      if (isWatching && !wasTold) take(state);
    },
    () => {}, // without an answer there is no organisation to show
  );
  return () => {
    isWatching = false;
    clearTimeout(timer);
    stopListening();
  };
}
