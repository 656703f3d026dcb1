import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { Button, Disclosure, ModalShell } from "@/ui";
import type { ImageServiceAccount } from "./image-service";

export interface AccountDetailsProps {
  /** Missing if the service did not respond. */
  readonly account: ImageServiceAccount | undefined;
  readonly botName: string;
  readonly compact: boolean;
  readonly isBusy: boolean;
  readonly onReplaceKey: () => void;
  readonly onDisconnect: () => void;
}

/** The free generations left today, and the buttons that change the connection. */
export function AccountDetails(props: AccountDetailsProps) {
  const { account, botName, compact, isBusy, onReplaceKey, onDisconnect } = props;
  const [isLeaving, setLeaving] = useState(false);
  const allowances = (account?.makerCaps ?? []).map(({ label, remainingToday, dailyLimit }) => (
    <li key={label}>{translate("connectors.quarnel.freeLeft", { label, left: remainingToday, limit: dailyLimit })}</li>
  ));
  return (
    <div className="space-y-2.5">
      {!account && <p className="text-ink-secondary">{translate("connectors.quarnel.unreachable")}</p>}
      {allowances.length > 0 && !compact && <ul className="text-ink-secondary">{allowances}</ul>}
      {allowances.length > 0 && compact && (
        <Disclosure label={`Free generations today (${allowances.length})`}>
          <ul className="max-h-40 overflow-y-auto text-ink-secondary">{allowances}</ul>
        </Disclosure>
      )}
      <div className="flex flex-wrap gap-2">
        <Button disabled={isBusy} onClick={onReplaceKey}>
          {translate("connectors.quarnel.replaceKey")}
        </Button>
        <Button disabled={isBusy} onClick={() => setLeaving(true)}>
          {translate("connectors.disconnect")}
        </Button>
      </div>
      {isLeaving && (
        <ModalShell
          open
          title={translate("connectors.disconnect")}
          body={translate("connectors.quarnel.disconnectConfirm", { bot: botName })}
          confirmLabel={translate("connectors.disconnect")}
          onCancel={() => setLeaving(false)}
          onConfirm={() => {
            setLeaving(false);
            onDisconnect();
          }}
        />
      )}
    </div>
  );
}
