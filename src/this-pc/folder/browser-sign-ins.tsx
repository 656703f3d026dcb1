import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { KeyRound } from "lucide-react";
import { useEffect, useEffectEvent } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { Button, useQuestion } from "@/ui";
import { SettingLine } from "./setting-line";

const SHOWN_SITES = 3;

type SignIns = LocalComputerStatus["signIns"];

export interface BrowserSignInsProps {
  readonly signIns: SignIns;
  readonly onChange: (result: Promise<unknown> | undefined) => void;
}

/** The sites where the bots' browser is signed in. */
export function BrowserSignIns({ signIns, onChange }: BrowserSignInsProps) {
  const thisPc = desktopBridge()?.localComputer;
  const { sites, open } = signIns;
  const refresh = useEffectEvent(() => onChange(thisPc?.signInRefresh()));
  useEffect(() => refresh(), []);
  const [ask, question] = useQuestion();
  async function forgetSignIns() {
    const isConfirmed = await ask({
      title: translate("signIns.clearHint"),
      body: sites.join(", "),
      confirmLabel: translate("signIns.clear"),
      tone: "danger",
    });
    if (isConfirmed) onChange(thisPc?.signInClear());
  }
  return (
    <SettingLine
      icon={<KeyRound />}
      title={translate("signIns.title")}
      detail={signInsText(signIns)}
      hint={sites.join(", ") || undefined}
    >
      {sites.length > 0 && !open && (
        <Button variant="plain" title={translate("signIns.clearHint")} onClick={() => void forgetSignIns()}>
          {translate("signIns.clear")}
        </Button>
      )}
      <Button onClick={() => onChange(thisPc?.signInOpen())}>
        {translate(open ? "signIns.show" : sites.length > 0 ? "signIns.add" : "signIns.signIn")}
      </Button>
      {question}
    </SettingLine>
  );
}

export function signInsText({ sites, open, error }: SignIns): string {
  if (open) return translate("signIns.open");
  if (error) return translate("signIns.error", { error });
  if (sites.length === 0) return translate("signIns.empty");
  const more = sites.length > SHOWN_SITES ? ` +${sites.length - SHOWN_SITES}` : "";
  return translate("signIns.signedIn", { sites: sites.slice(0, SHOWN_SITES).join(", ") + more });
}
