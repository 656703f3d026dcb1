import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { desktopBridge, isRemoteClient } from "@/lib/bridge/bridge";
import { createResponseOrder } from "@/lib/loading/response-order";

/** The organisation that manages this desktop app, while the enrolment has not expired. It may be unreachable. */
export interface OrganizationState {
  readonly name: string;
  readonly branding: unknown;
}

const MAX_TIMEOUT_MS = 2 ** 31 - 1;

const enrolment = z.object({
  status: z.enum(["connected", "unavailable"]),
  organization: z.object({ name: z.string() }),
  expiresAt: z.number(),
  branding: z.unknown().optional(),
});

/** Calls `changed` with each enrolment state, and with undefined when it ends. Returns the unsubscribe function. */
export function watchOrganization(changed: (state: OrganizationState | undefined) => void): () => void {
  const organization = isRemoteClient() ? undefined : desktopBridge()?.organization;
  if (!organization) return () => {};

  const order = createResponseOrder();
  let timer: ReturnType<typeof setTimeout> | undefined;

  const applyEnrolment = (state: unknown) => {
    clearTimeout(timer);
    const current = enrolment.safeParse(state).data;
    const timeLeft = (current?.expiresAt ?? 0) - Date.now();
    if (!current || timeLeft <= 0) return changed(undefined);
    timer = setTimeout(() => applyEnrolment(state), Math.min(timeLeft, MAX_TIMEOUT_MS));
    changed({ name: current.organization.name, branding: current.branding });
  };

  const stopListening = organization.onState((state) => {
    order.supersedeRequests();
    applyEnrolment(state);
  });
  const isCurrent = order.beginRequest();
  organization.state().then((state) => {
    if (isCurrent()) applyEnrolment(state);
  }, ignored("without a state, no organisation is shown"));
  return () => {
    order.supersedeRequests();
    clearTimeout(timer);
    stopListening();
  };
}
