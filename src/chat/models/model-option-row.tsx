import { Check } from "lucide-react";
import type { ComponentProps } from "react";
import { translate } from "@/lib/language/translate";
import type { ModelOption } from "@/lib/records/engine-instance";
import { ProviderIcon } from "@/ui";
import { classNames } from "@/ui/class-names";
import { MODEL_ROW } from "./list-parts";
import { stripViaProvider } from "./model-labels";
import { modelTraitsOf, priceTier, SMARTS_SCALE } from "./model-traits";

export interface ModelOptionRowProps {
  readonly option: ModelOption;
  readonly current: boolean;
  readonly defaultId: string;
  readonly showProvider?: boolean;
  readonly onPick: () => void;
}

export function ModelOptionRow({ option, current, defaultId, showProvider = true, onPick }: ModelOptionRowProps) {
  const { id, label, provider, loaded, custom } = option;
  return (
    <button
      type="button"
      role="menuitemradio"
      aria-checked={current}
      data-model-item
      className={MODEL_ROW}
      onClick={onPick}
    >
      <ProviderIcon label={label} id={id} />
      <span className="flex min-w-0 flex-1 items-center gap-1.5">
        <span className={classNames("truncate", current && "font-medium")}>
          {showProvider ? stripViaProvider(option) : label}
        </span>
        {showProvider && provider && <Tag title={translate("model.provider", { name: provider })}>{provider}</Tag>}
        {id === defaultId && <Tag>{translate("model.default")}</Tag>}
        {loaded && <Tag>{translate("model.loaded")}</Tag>}
      </span>
      {!custom && id !== "default" && <ModelTraitsBadge option={option} />}
      <Check className={classNames("text-accent-text", !current && "invisible")} />
    </button>
  );
}

function Tag(spanProps: ComponentProps<"span">) {
  return (
    <span className="max-w-24 flex-none truncate rounded-xs border px-1 text-2xs text-ink-secondary" {...spanProps} />
  );
}

const DIAMONDS = Array.from({ length: SMARTS_SCALE }, (_, index) => index + 1);

function ModelTraitsBadge({ option }: { readonly option: ModelOption }) {
  const { smarts, outputPerM } = modelTraitsOf(option);
  return (
    <>
      {smarts !== null && <Rating smarts={smarts} />}
      <span className="w-[5ch] flex-none text-end font-mono text-ink-secondary text-xs">
        <Price outputPerM={outputPerM} />
      </span>
    </>
  );
}

function Rating({ smarts }: { readonly smarts: number }) {
  const rating = translate("model.smarts", { n: smarts, of: SMARTS_SCALE });
  return (
    <span role="img" aria-label={rating} title={rating} className="flex flex-none gap-0.75 py-1">
      {DIAMONDS.map((rank) => (
        <span
          key={rank}
          className={classNames("size-1 rotate-45", rank <= smarts ? "bg-ink-secondary" : "bg-raised-hover")}
        />
      ))}
    </span>
  );
}

function Price({ outputPerM: price }: { readonly outputPerM: number | null }) {
  if (price === null) {
    const unknown = translate("model.priceUnknown");
    return (
      <span role="img" aria-label={unknown} title={unknown}>
        ?
      </span>
    );
  }
  const tier = priceTier(price);
  if (tier === 0) return null;
  return (
    <span role="img" aria-label={translate("model.priceTier", { n: tier })} title={translate("model.price", { price })}>
      {"$".repeat(tier)}
    </span>
  );
}
