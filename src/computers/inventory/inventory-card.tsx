import { RotateCw, TriangleAlert } from "lucide-react";
import { Children, type ReactNode, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { Button, ErrorLine, LoadingRows, SettingsCard, useFocusAfterAction } from "@/ui";
import type { InventoryState } from "./computer-inventory";

export interface InventoryCardProps {
  /** Selects the card's texts, which differ by the kind of computer. */
  readonly texts: "cloud" | "vps" | "perBot";
  readonly subtitle: string;
  readonly hint: string;
  readonly emptyText: string;
  /** The text that is shown if the service is not set up. */
  readonly notConfiguredText?: string | false;
  /** The reason why there is no list; empty if there is one. */
  readonly unavailableReason: string;
  readonly inventory: InventoryState<unknown>;
  /** The error of the last change, or of a failed reload that leaves the list in place. */
  readonly error: string;
  readonly onRefresh: () => void;
  /** One row for each computer. */
  readonly children: ReactNode;
}

/** A list of computers, or the reason why there is none. */
export function InventoryCard(props: InventoryCardProps) {
  const { texts, subtitle, hint, emptyText, notConfiguredText, unavailableReason, inventory } = props;
  const { isLoading } = inventory;
  const isChanging = inventory.change !== undefined;
  const count = Children.count(props.children);
  const found = translate(`vm.${texts}.${count === 1 ? "foundOne" : "foundMany"}`, { count });
  const refreshButton = useRef<HTMLButtonElement>(null);
  useFocusAfterAction(isChanging, refreshButton);

  function statusText() {
    if (isLoading) return translate(`vm.${texts}.checking`);
    if (unavailableReason) return translate(`vm.${texts}.unavailable`, { reason: unavailableReason });
    return notConfiguredText || found;
  }
  function renderList() {
    if (isLoading && count === 0) return <LoadingRows label={translate(`vm.${texts}.checkingList`)} count={1} />;
    if (unavailableReason) return <Line icon={<TriangleAlert className="text-warning" />}>{unavailableReason}</Line>;
    if (notConfiguredText || count === 0) return <Line>{notConfiguredText || emptyText}</Line>;
    return <ul>{props.children}</ul>;
  }
  return (
    <SettingsCard title={translate(`vm.${texts}.title`)} subtitle={subtitle}>
      <div className="flex items-center gap-4">
        <p className="min-w-0 flex-1 text-ink-secondary text-sm">{hint}</p>
        <Button
          ref={refreshButton}
          icon={<RotateCw />}
          aria-label={translate(`vm.${texts}.refreshAria`)}
          busy={isLoading}
          disabled={isChanging}
          onClick={props.onRefresh}
        >
          {translate("vm.refresh")}
        </Button>
      </div>
      <ErrorLine text={props.error} />
      <p role="status" className="sr-only">
        {statusText()}
      </p>
      <div aria-busy={isLoading || isChanging} className="mt-3 border-t pt-3">
        {renderList()}
      </div>
    </SettingsCard>
  );
}

function Line({ icon, children }: { readonly icon?: ReactNode; readonly children: ReactNode }) {
  return (
    <p className="wrap-anywhere flex gap-1.5 text-ink-secondary">
      {icon && <span className="mt-0.5 flex-none">{icon}</span>}
      {children}
    </p>
  );
}
