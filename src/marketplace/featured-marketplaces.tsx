import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { Button, CardList, ErrorLine, LoadedView } from "@/ui";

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
  const registries = useApiResource<{ featured?: readonly FeaturedMarketplace[] }>(
    "/api/marketplace/marketplaces/featured",
  );
  const offered = registries.loaded.value?.featured?.filter(({ added }) => !added) ?? [];
  if (offered.length === 0 && registries.loaded.status !== "failed") return null;
  return (
    <section aria-label={translate("marketplace.featured")} className="mt-6 flex flex-col gap-3">
      <div>
        <h2 className="font-semibold text-lg">{translate("marketplace.others")}</h2>
        <p className="text-ink-secondary">{translate("marketplace.othersHint")}</p>
      </div>
      <LoadedView of={registries} loading={null}>
        {() => (
          <CardList>
            {offered.map((registry) => (
              <Registry
                key={registry.address}
                registry={registry}
                onSwitchedOn={() => {
                  void registries.reload();
                  onSwitchedOn();
                }}
              />
            ))}
          </CardList>
        )}
      </LoadedView>
    </section>
  );
}

interface RegistryProps {
  readonly registry: FeaturedMarketplace;
  readonly onSwitchedOn: () => void;
}

function Registry({ registry: { address, label, description, license }, onSwitchedOn }: RegistryProps) {
  const title = translate("marketplace.switchOnNamed", { name: label });
  const { isRunning, error, run } = useAction({ title });
  const switchOn = (attemptId: string) =>
    fetchLocalApi("/api/marketplace/sources", { method: "POST", json: { address, label }, attemptId });
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-3 px-4 py-3">
      <div className="min-w-60 flex-1">
        <h3 className="font-medium">{label}</h3>
        <p className="line-clamp-2 text-ink-secondary">{description}</p>
        <p className="fact mt-0.5 text-ink-secondary">{[address, license].filter(Boolean).join(" · ")}</p>
        <ErrorLine text={error} />
      </div>
      <Button busy={isRunning} aria-label={title} onClick={() => void run(switchOn, onSwitchedOn)}>
        {translate("marketplace.switchOn")}
      </Button>
    </li>
  );
}
