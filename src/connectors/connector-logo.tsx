import { useState } from "react";
import type { ConnectorCatalogCard } from "@/lib/connectors/connector-state";
import { APP_CONFIG } from "@/lib/settings/app-config";

const FAVICON_SIZE = 64;

export interface ConnectorLogoProps {
  readonly card: Pick<ConnectorCatalogCard, "label" | "logo" | "domain">;
  /** In pixels. */
  readonly size?: number;
}

/**
 * Shows a service's logo. If the logo fails to load, shows the icon of the service's site and finally the first letter
 * of its name. The logo's URL is read only on mount, so use it as the React key if it can change.
 */
export function ConnectorLogo({ card: { label, logo, domain }, size = 44 }: ConnectorLogoProps) {
  const [sources, setSources] = useState(() => [logo, faviconUrl(domain)].filter((source) => !!source));
  const [source] = sources;
  if (!source) {
    return (
      <span
        aria-hidden="true"
        style={{ width: size, height: size, fontSize: size * 0.42 }}
        className="grid flex-none select-none place-items-center rounded-md bg-raised font-semibold text-ink-secondary leading-none"
      >
        {label.charAt(0).toUpperCase()}
      </span>
    );
  }
  return (
    <img
      key={source}
      src={source}
      alt=""
      loading="lazy"
      width={size}
      height={size}
      className="flex-none rounded-md object-contain"
      onError={() => setSources(sources.slice(1))}
    />
  );
}

function faviconUrl(domain: string | null): string | undefined {
  if (!domain || !APP_CONFIG.faviconServiceUrl) return undefined;
  return `${APP_CONFIG.faviconServiceUrl}?${new URLSearchParams({ domain, sz: String(FAVICON_SIZE) })}`;
}
