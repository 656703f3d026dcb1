import { ExternalLink, File, Plus } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { openExternalLink } from "@/lib/links/open-link";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { MessageMarkdown } from "@/markdown";
import { Banner, Button, LoadedView, SideSheet } from "@/ui";
import { ItemTypePill } from "./item-type-pill";
import {
  itemRequirements,
  itemTitle,
  type MarketplaceItem,
  type MarketplaceItemData,
  marketplaceTypeLabel,
} from "./marketplace-item";

export interface MarketplaceItemDetailProps {
  readonly item: MarketplaceItem;
  readonly isAdding: boolean;
  readonly onAdd: () => void;
  readonly onClose: () => void;
}

/** Shows an item's description, its requirements and the items that it also installs. */
export function MarketplaceItemDetail({ item, isAdding, onAdd, onClose }: MarketplaceItemDetailProps) {
  const details = useApiResource<MarketplaceItemData>(`/api/marketplace/items/${encodeURIComponent(item.id)}`);
  const { sourceUrl } = item;
  const requirements = itemRequirements(details.loaded.value ?? item);
  return (
    <SideSheet
      label={itemTitle(item)}
      title={
        <>
          {itemTitle(item)} <ItemTypePill type={item.type} />
        </>
      }
      description={
        <>
          {[item.marketplaceLabel, item.owner].filter(Boolean).join(" · ")} · <span className="fact">{item.id}</span>
        </>
      }
      onClose={onClose}
      footer={
        <>
          <Button size="large" variant="accent" icon={<Plus />} busy={isAdding} onClick={onAdd}>
            {translate("marketplace.addToBot")}
          </Button>
          {sourceUrl && (
            <Button size="large" variant="plain" icon={<ExternalLink />} onClick={() => openExternalLink(sourceUrl)}>
              {translate("marketplace.source")}
            </Button>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-5">
        {item.description && <p className="text-lg">{item.description}</p>}
        {requirements.length > 0 && (
          <Banner tone="accent">{translate("marketplace.willAsk", { names: requirements.join(", ") })}</Banner>
        )}
        <LoadedView of={details} loading={translate("marketplace.detailsLoading")}>
          {(data) => <Sections data={data} />}
        </LoadedView>
      </div>
    </SideSheet>
  );
}

function Sections({ data }: { readonly data: MarketplaceItemData }) {
  const { projectAgents = [], projectTriggers = [], dependencyItems = [], files = [], readme } = data;
  return (
    <>
      <Section title={translate("marketplace.agents")}>
        {projectAgents.map(({ name, title, description }) => (
          <li key={name}>
            <span className="font-medium">{title || name}</span>
            {description && <span className="text-ink-secondary"> — {description}</span>}
          </li>
        ))}
      </Section>
      <Section title={translate("sidebar.nav.automations")}>
        {projectTriggers.map(({ slug, description }) => (
          <li key={slug}>
            <span className="fact">{slug}</span>
            {description && <span className="text-ink-secondary"> — {description}</span>}
          </li>
        ))}
      </Section>
      <Section title={translate("marketplace.alsoInstalls")}>
        {dependencyItems.map((dependency) => (
          <li key={dependency.id}>
            {itemTitle(dependency)}
            <span className="text-ink-secondary"> · {marketplaceTypeLabel(dependency.type)}</span>
          </li>
        ))}
      </Section>
      <Section title={translate("backup.files")}>
        {files.map(({ target }) => (
          <li key={target} className="flex items-start gap-2">
            <File className="mt-0.5 size-3.5 text-ink-tertiary" />
            <span className="fact wrap-anywhere">{target}</span>
          </li>
        ))}
      </Section>
      {readme && (
        <section aria-labelledby="readme-title">
          <h3 id="readme-title" className="mb-1.5 font-medium">
            {translate("marketplace.readme")}
          </h3>
          <div className="rounded-lg border px-4 py-3">
            <MessageMarkdown text={readme} />
          </div>
        </section>
      )}
    </>
  );
}

function Section({ title, children }: { readonly title: string; readonly children: readonly ReactNode[] }) {
  if (children.length === 0) return null;
  return (
    <section aria-label={title}>
      <h3 className="mb-1.5 font-medium">{title}</h3>
      <ul className="flex flex-col gap-1">{children}</ul>
    </section>
  );
}
