import type { DesktopBridge } from "@shared/bridge";
import { ignored } from "@shared/errors/ignored";
import { parseOrganizationBranding } from "@shared/organization/branding";
import { useEffect, useState } from "react";
import { z } from "zod";
import { translate } from "@/lib/language/translate";
import { createResponseOrder } from "@/lib/loading/response-order";
import { useNamedAction } from "@/lib/local-api/use-named-action";

export type OrganizationBridge = NonNullable<DesktopBridge["organization"]>;

type ConnectionAction = "begin" | "cancel" | "refresh" | "disconnect";

/** The latest time that a `Date` supports, in milliseconds. */
const MAX_TIME = 8.64e15;

const text = z.string().optional().catch(undefined);
const time = z.number().min(0).max(MAX_TIME).optional().catch(undefined);

/** Only the status is required. */
const stateSchema = z.object({
  status: z.enum(["signed-out", "connecting", "connected", "reauth-required", "unavailable"]),
  message: text,
  enrollment: z.object({ userCode: z.string(), expiresAt: time }).optional().catch(undefined),
  organization: z.object({ name: z.string() }).optional().catch(undefined),
  email: text,
  expiresAt: time,
  providers: z
    .array(z.object({ id: z.string(), configured: z.boolean().catch(false), models: z.array(z.string()).catch([]) }))
    .catch([]),
  branding: z.unknown().optional().transform(parseOrganizationBranding),
});

/** The connection of this desktop to an organisation, as the shell reports it. */
export type ConnectionState = z.infer<typeof stateSchema>;

export interface Connection {
  /** Undefined until the first state arrives. */
  readonly state: ConnectionState | undefined;
  readonly error: string;
  readonly running: ConnectionAction | undefined;
  /** Like the other actions, does nothing while an earlier one runs, and never rejects. */
  begin(portalOrigin: string): Promise<void>;
  cancel(): Promise<void>;
  refresh(): Promise<void>;
  disconnect(): Promise<void>;
}

/**
 * Connects this desktop to an organisation. Only the latest request has an effect, and a state that the shell pushes
 * meanwhile takes precedence over its response or error.
 */
export function useConnection(bridge: OrganizationBridge): Connection {
  const [{ state, error }, setShown] = useState<Shown>({ state: undefined, error: "" });
  const [order] = useState(createResponseOrder);
  const action = useNamedAction<ConnectionAction>({ title: translate("settings.section.organization") });

  useEffect(() => {
    bridge.settingsOpened?.().catch(ignored("the shell only refreshes its state earlier"));
    const unsubscribe = bridge.onState((pushed) => {
      const next = stateSchema.safeParse(pushed).data;
      if (!next) return;
      order.supersedeRequests();
      setShown(withNewState(next));
    });
    const isCurrent = order.beginRequest();
    bridge
      .state()
      .then((response) => {
        const next = stateSchema.parse(response);
        if (isCurrent()) setShown(withNewState(next));
      })
      .catch(() => {
        if (isCurrent()) setShown(withError(translate("organization.loadFailed")));
      });
    return unsubscribe;
  }, [bridge, order]);

  async function runAction(name: ConnectionAction, call: () => Promise<unknown>) {
    await action.run(name, async () => {
      setShown(withError(""));
      const isCurrent = order.beginRequest();
      try {
        const next = stateSchema.safeParse(await call()).data;
        if (next && isCurrent()) setShown(withNewState(next));
      } catch {
        if (!isCurrent()) return;
        const error = translate("organization.actionFailed");
        setShown(withError(error));
        throw new Error(error); // for the notice, if the user has left the settings
      }
    });
  }
  return {
    state,
    error,
    running: action.running,
    begin: (portalOrigin) => runAction("begin", () => bridge.begin({ portalOrigin })),
    cancel: () => runAction("cancel", bridge.cancelEnrollment),
    refresh: () => runAction("refresh", bridge.refresh),
    disconnect: () => runAction("disconnect", bridge.disconnect),
  };
}

type Shown = Pick<Connection, "state" | "error">;

function withError(error: string) {
  return (shown: Shown): Shown => ({ ...shown, error });
}

/** Returns a state update that also clears the error if the status has changed. */
function withNewState(next: ConnectionState) {
  return ({ state, error }: Shown): Shown => ({ state: next, error: next.status === state?.status ? error : "" });
}
