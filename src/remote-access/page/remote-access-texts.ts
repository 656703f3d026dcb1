import type { CompanionState } from "@shared/bridge/remote-access";
import { z } from "zod";
import { translate } from "@/lib/language/translate";
import { bracketIpv6 } from "../pairing/endpoints";
import type { PhonePairingController } from "../pairing/use-phone-pairing";

export interface TitledText {
  readonly title: string;
  readonly detail: string;
}

export function pairingCardHeading({
  tailscaleFallback,
  localFallback,
}: Pick<PhonePairingController, "tailscaleFallback" | "localFallback">): TitledText {
  const route = tailscaleFallback ? "tailscale" : localFallback ? "wifi" : "https";
  return { title: translate(`remote.pairing.${route}.title`), detail: translate(`remote.pairing.${route}.subtitle`) };
}

/** The state of remote access in a few words. Undefined if it is on and nothing is paired. */
export function remoteAccessPill({ error, enabled, devices }: CompanionState) {
  if (error) return { text: translate("remote.status.attention"), tone: undefined };
  if (!enabled) return { text: translate("remote.status.off"), tone: undefined };
  if (devices.length === 0) return undefined;
  return { text: `${devices.length} ${devices.length === 1 ? "device" : "devices"} paired`, tone: "success" } as const;
}

export interface TailscaleStatus extends TitledText {
  readonly kind: "error" | "ready" | "magicdns" | "unavailable" | "unchecked";
}

export function tailscaleCardStatus(
  { error, tailnetName, tailscale, enabled }: CompanionState,
  isAvailable: boolean,
): TailscaleStatus {
  if (error) return { kind: "error", title: translate("remote.status.attention"), detail: error };
  if (isAvailable && tailnetName) {
    const title = translate("remote.tailscale.ready", { name: tailnetName });
    return { kind: "ready", title, detail: translate("remote.tailscale.readyDetail") };
  }
  const [kind, name] = tailscale
    ? (["magicdns", "magicDns"] as const)
    : enabled
      ? (["unavailable", "notConnected"] as const)
      : (["unchecked", "already"] as const);
  return { kind, title: translate(`remote.tailscale.${name}`), detail: translate(`remote.tailscale.${name}Detail`) };
}

export function lastSeenText(lastSeenAt: number, now: number): string {
  const seconds = Math.round((now - lastSeenAt) / 1000);
  if (seconds < 90) return translate("remote.time.justNow");
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return translate("remote.time.minutes", { count: minutes });
  const hours = Math.round(minutes / 60);
  if (hours < 24) return translate("remote.time.hours", { count: hours });
  return translate("remote.time.days", { count: Math.round(hours / 24) });
}

const hostedEndpointSchema = z.object({ kind: z.literal("hosted"), url: z.string() });

export interface ConnectionRow {
  readonly label: string;
  readonly value: string;
}

/** Every address at which this computer may be reached, the best first. */
export function connectionRows(state: CompanionState): readonly ConnectionRow[] {
  const { endpoints, tailnetName, lan, discovery, addresses, tailscale, port } = state;
  const withPort = (label: string, host: string) => (host ? [{ label, value: `${bracketIpv6(host)}:${port}` }] : []);
  const secureUrl = endpoints.map((entry) => hostedEndpointSchema.safeParse(entry).data?.url).find(Boolean);
  return [
    ...(secureUrl ? [{ label: translate("remote.connection.secureRoute"), value: hostOf(secureUrl) }] : []),
    ...withPort("Tailscale", tailnetName),
    ...withPort(translate("remote.connection.wifi"), lan),
    ...withPort(translate("remote.connection.discovery"), discovery.name),
    ...addresses
      .filter((address) => address !== lan && address !== tailscale)
      .flatMap((address, index) => withPort(translate("remote.connection.localRoute", { index: index + 1 }), address)),
  ];
}

function hostOf(url: string): string {
  return URL.canParse(url) ? new URL(url).host : url;
}
