import { reasonOf } from "@shared/errors/reason";
import { Smartphone } from "lucide-react";
import { Fragment, type ReactNode, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { type MessageKey, translate } from "@/lib/language/translate";
import { Banner, Button, Plate, SelectField, SettingsCard, StatusTag } from "@/ui";
import type { AndroidDevice, AndroidDeviceStatus } from "./android-device-status";
import { AndroidScreen } from "./android-screen";
import type { AndroidInputEvent } from "./input-gesture";
import { useAndroidFrames } from "./use-android-frames";

const BUTTONS = ["back", "home", "recent"] as const;

/** The screen of a phone that is connected by cable, or instructions for connecting one. */
export function AndroidDevicePanel({ status: { devices } }: { readonly status: AndroidDeviceStatus }) {
  const [chosen, setChosen] = useState(() => (devices.find(isUsable) ?? devices[0])?.serial);
  const [error, setError] = useState("");
  const device = devices.find(({ serial }) => serial === chosen) ?? devices[0];
  const serial = device && isUsable(device) ? device.serial : undefined;
  const picture = useAndroidFrames(serial, setError);
  if (!device) return null;
  const name = nameOf(device);

  function sendInput(event: AndroidInputEvent) {
    if (serial) {
      desktopBridge()
        ?.androidDevice?.input(serial, event)
        .catch((failure: unknown) => setError(reasonOf(failure)));
    }
  }

  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      <div className="mx-auto flex max-w-176 flex-col gap-3 p-4">
        <div className="flex items-start gap-3">
          <Plate size="large">
            <Smartphone />
          </Plate>
          <div className="min-w-0 flex-1">
            <h2 className="truncate font-semibold">{name}</h2>
            <p className="text-ink-secondary text-sm">{translate("computer.android.usbSubtitle")}</p>
          </div>
          <StatusTag>{translate("computer.android.usb")}</StatusTag>
        </div>
        {devices.length > 1 && (
          <SelectField
            label={translate("computer.tab.android")}
            value={device.serial}
            onChange={({ target }) => setChosen(target.value)}
          >
            {devices.map((each) => (
              <option key={each.serial} value={each.serial}>
                {nameOf(each)} · {each.state}
              </option>
            ))}
          </SelectField>
        )}
        {serial ? (
          <>
            <AndroidScreen key={serial} name={name} picture={picture} onInput={sendInput} />
            <div className="flex justify-center gap-2">
              {BUTTONS.map((key) => (
                <Button key={key} onClick={() => sendInput({ type: "key", key })}>
                  {translate(`computer.android.${key}`)}
                </Button>
              ))}
            </div>
            <p className="text-center text-ink-secondary text-sm">{translate("computer.android.hint")}</p>
          </>
        ) : (
          <Banner tone="warning">
            {device.state === "unauthorized"
              ? translate("computer.android.unauthorized")
              : translate("computer.android.badState", { state: device.state })}
          </Banner>
        )}
        {error && <Banner>{error}</Banner>}
        <SetupCard />
      </div>
    </div>
  );
}

function SetupCard() {
  return (
    <SettingsCard title={translate("computer.android.setupTitle")}>
      <ol className="flex list-decimal flex-col gap-1.5 pl-5">
        <li>{translate("computer.android.step1")}</li>
        <li>{withEmphasis("computer.android.step2", ["buildNumber", "usbDebugging"])}</li>
        <li>
          {translate("computer.android.step3a")} <strong>{translate("computer.android.allowUsbDebugging")}</strong>{" "}
          {translate("computer.android.step3b")}
        </li>
      </ol>
      <div className="mt-3 flex flex-col gap-1.5 text-ink-secondary text-sm">
        <p>{translate("computer.android.agentNote")}</p>
        <p>{translate("computer.android.harnessNote")}</p>
      </div>
    </SettingsCard>
  );
}

/** The translated text with emphasised names in place of its placeholders, whose order depends on the language. */
function withEmphasis(key: MessageKey, names: readonly ("buildNumber" | "usbDebugging")[]): ReactNode {
  const marks = Object.fromEntries(names.map((name) => [name, `{${name}}`]));
  return translate(key, marks)
    .split(/(\{\w+\})/)
    .map((part) => {
      const name = names.find((each) => part === `{${each}}`);
      return name ? (
        <strong key={part}>{translate(`computer.android.${name}`)}</strong>
      ) : (
        <Fragment key={part}>{part}</Fragment>
      );
    });
}

function isUsable({ state }: AndroidDevice): boolean {
  return state === "device";
}

function nameOf({ model, serial }: AndroidDevice): string {
  return model === "Android device" ? serial : model;
}
