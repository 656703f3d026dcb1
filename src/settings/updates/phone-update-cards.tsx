import { useEffect, useEffectEvent } from "react";
import { nativePhonePlatform } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useObservable } from "@/lib/observable/observable";
import {
  checkStoreUpdate,
  installStoreUpdate,
  openStorePage,
  openTestVersions,
  type StoreUpdate,
  storeUpdate,
} from "@/lib/phone/store-update";
import { Button, SettingRow } from "@/ui";

/** The Updates row of the phone apps. */
export function StoreUpdateSetting() {
  const actions = { state: useObservable(storeUpdate), onCheck: checkStoreUpdate, onOpenStore: openStorePage };
  const platform = nativePhonePlatform();
  if (platform === "android") return <AndroidUpdateCard {...actions} onUpdate={installStoreUpdate} />;
  return platform === "ios" && <IosUpdateCard {...actions} onOpenTestFlight={openTestVersions} />;
}

interface StoreCardProps {
  readonly state: StoreUpdate;
  readonly onCheck: () => void;
  readonly onOpenStore: () => void;
}

export function AndroidUpdateCard({
  state,
  onCheck,
  onUpdate,
  onOpenStore,
}: StoreCardProps & { readonly onUpdate: () => void }) {
  return (
    <SettingRow title={translate("settings.updates.title")} subtitle={playStatusText(state)}>
      <div className="flex flex-wrap gap-2 sm:justify-end">
        {state.status === "available" ? (
          <Button onClick={onUpdate}>{translate("phone.update.action")}</Button>
        ) : (
          <CheckButton state={state} onCheck={onCheck} />
        )}
        <Button onClick={onOpenStore}>{translate("settings.updates.openPlay")}</Button>
      </div>
    </SettingRow>
  );
}

/** The Updates row of the iOS app. It checks for an update on mount if none has been checked for yet. */
export function IosUpdateCard({
  state,
  onCheck,
  onOpenStore,
  onOpenTestFlight,
}: StoreCardProps & { readonly onOpenTestFlight: () => void }) {
  const check = useEffectEvent(onCheck);
  useEffect(() => {
    if (state.status === "idle") check();
  }, [state.status]);
  const isTestFlight = state.status === "unavailable";
  return (
    <SettingRow title={translate("settings.updates.title")} subtitle={appStoreStatusText(state)}>
      <div className="flex flex-wrap gap-2 sm:justify-end">
        <CheckButton state={state} onCheck={onCheck} />
        <Button onClick={isTestFlight ? onOpenTestFlight : onOpenStore}>
          {translate(isTestFlight ? "settings.updates.openTestFlight" : "settings.updates.openAppStore")}
        </Button>
      </div>
    </SettingRow>
  );
}

function CheckButton({ state: { status }, onCheck }: Omit<StoreCardProps, "onOpenStore">) {
  return (
    <Button disabled={status === "checking" || status === "updating"} onClick={onCheck}>
      {translate("settings.updates.check")}
    </Button>
  );
}

function playStatusText({ status, current, available }: StoreUpdate): string {
  switch (status) {
    case "checking":
      return translate("settings.updates.checking");
    case "available":
      return available
        ? translate("settings.updates.available", { version: available })
        : translate("phone.update.available");
    case "updating":
      return translate("phone.update.updating");
    case "latest":
      return translate("settings.updates.playLatest", { version: current ?? "" });
    case "unavailable":
      return translate("settings.updates.playUnavailable");
    case "idle":
      return current
        ? translate("settings.updates.version", { version: current })
        : translate("settings.updates.playHint");
  }
}

function appStoreStatusText({ status, current = "", available = "" }: StoreUpdate): string {
  if (status === "checking") return translate("settings.updates.checking");
  if (status === "available") return translate("settings.updates.appStoreAvailable", { version: available });
  if (status === "latest") return translate("settings.updates.appStoreLatest", { version: current });
  return translate(status === "unavailable" ? "settings.updates.testFlight" : "settings.updates.iosHint");
}
