import { reasonOf } from "@shared/errors/reason";
import { useEffect, useEffectEvent, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { Banner, Button } from "@/ui";

/** A public registry that the platform suggests. */
interface FeaturedMarketplace {
  readonly address: string;
  readonly label: string;
  readonly description: string;
  readonly license?: string;
  /** Whether it is already switched on. */
  readonly added: boolean;
}

/** Offers the suggested registries that are not switched on yet. */
export function FeaturedMarketplaces({ onSwitchedOn }: { readonly onSwitchedOn: () => void }) {
  const [featured, setFeatured] = useState<readonly FeaturedMarketplace[]>([]);
  const [switchingOn, setSwitchingOn] = useState<ReadonlySet<string>>(new Set());
  const [error, setError] = useState<string>();
  const offered = featured.filter(({ added }) => !added);

  const load = useEffectEvent(reload);
  useEffect(() => void load(), []);

  async function reload(): Promise<void> {
    const response = await fetchLocalApi<{ featured?: readonly FeaturedMarketplace[] }>(
      "/api/marketplace/marketplaces/featured",
    ).catch(() => undefined);
    if (response) setFeatured(response.featured ?? []);
  }

  async function switchOn({ address, label }: FeaturedMarketplace): Promise<void> {
    setSwitchingOn((current) => new Set(current).add(address));
    setError(undefined);
    try {
      await fetchLocalApi("/api/marketplace/sources", { method: "POST", json: { address, label } });
      await reload();
      onSwitchedOn();
    } catch (failure) {
      setError(`${label}: ${reasonOf(failure)}`);
    }
    setSwitchingOn((current) => new Set([...current].filter((other) => other !== address)));
  }

  if (offered.length === 0) return null;
  return (
    <section aria-label="Featured marketplaces" className="mt-6 flex flex-col gap-3">
      <div>
        <h2 className="font-semibold text-lg">More marketplaces</h2>
        <p className="text-ink-secondary">
          Public registries you can switch on. Their items join the catalog for everyone on this Orvane.
        </p>
      </div>
      {error && <Banner>{error}</Banner>}
      <ul className="rounded-xl border bg-panel">
        {offered.map((registry) => (
          <li
            key={registry.address}
            className="flex flex-wrap items-center gap-x-4 gap-y-3 border-t px-4 py-3 first:border-t-0"
          >
            <div className="min-w-60 flex-1">
              <h3 className="font-medium">{registry.label}</h3>
              <p className="line-clamp-2 text-ink-secondary">{registry.description}</p>
              <p className="fact mt-0.5 text-ink-secondary">
                {[registry.address, registry.license].filter(Boolean).join(" · ")}
              </p>
            </div>
            <Button
              busy={switchingOn.has(registry.address)}
              aria-label={`Switch on ${registry.label}`}
              onClick={() => void switchOn(registry)}
            >
              Switch on
            </Button>
          </li>
        ))}
      </ul>
    </section>
  );
}
