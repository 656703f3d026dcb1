import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { FAST_KEY_PREFIX, modelRouter } from "@shared/this-pc/model-router";
import { Zap } from "lucide-react";
import { type FormEvent, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { openExternalLink } from "@/lib/links/open-link";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, Popover, TextField, TextLink, type usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ToggleMenu, ToggleMenuItem } from "../folder/toggle-menu-item";
import { type KeyTest, keyTestText, mayKeyBeGood, parseKeyTest, usageLines } from "./key-test";

export interface FastModeMenuProps {
  readonly status: LocalComputerStatus;
  readonly popover: ReturnType<typeof usePopover>["popover"];
}

type Work = "test" | "check" | "store" | "remove" | "switch";

/** Cancels the test of a typed key. The key is then not saved. */
let cancelCheck = () => {};

/** Sets up fast mode, in which the browser on this computer does whole jobs by itself. */
export function FastModeMenu({ status, popover }: FastModeMenuProps) {
  const { fast, zoravarSupported, zoravarControl, platform } = status;
  const thisPc = desktopBridge()?.localComputer;
  // The key lets a menu that was closed and opened again show what is still running.
  const action = useNamedAction<Work>({ key: "fast mode", title: "Fast mode" });
  const { running } = action;
  const [isReplacing, setReplacing] = useState(false);
  const [typedKey, setTypedKey] = useState("");
  const [goodTest, setGoodTest] = useState<KeyTest>();
  const [offersSaveAnyway, setOffersSaveAnyway] = useState(false);
  const outcome = action.error ? { ok: false as const, error: action.error } : goodTest;
  const isChecking = running === "check";
  const isFormShown = isReplacing || isChecking || !fast.configured;

  function clearOutcome() {
    action.clearError();
    setGoodTest(undefined);
    setOffersSaveAnyway(false);
  }
  function showForm(isShown: boolean) {
    setReplacing(isShown);
    setTypedKey("");
    clearOutcome();
  }
  function runWork(name: Work, work: () => Promise<unknown> | undefined, onDone?: () => void) {
    clearOutcome();
    const call = async () => {
      try {
        await work();
      } catch (error) {
        throw new Error(bridgeErrorText(error));
      }
    };
    return action.run(name, call, onDone);
  }
  async function testAndReport(key?: string, cancelled?: Promise<undefined>) {
    const tested = await Promise.race([testKey(key), ...(cancelled ? [cancelled] : [])]);
    if (!tested) return false;
    setOffersSaveAnyway(key !== undefined && mayKeyBeGood(tested));
    if (!tested.ok) throw new Error(tested.error);
    setGoodTest(tested);
    return true;
  }
  function saveKey(name: "check" | "store") {
    const key = typedKey.trim();
    if (!key) return;
    const cancelled = new Promise<undefined>((resolve) => {
      cancelCheck = () => resolve(undefined);
    });
    const runKeyAction = async () => {
      if (name === "check" && !(await testAndReport(key, cancelled))) return;
      await thisPc?.setFastKey(key);
      if (!fast.enabled) await thisPc?.setFastEnabled(true);
    };
    void runWork(name, runKeyAction, () => {
      setReplacing(false);
      setTypedKey("");
    });
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    saveKey("check");
  }
  function cancel() {
    cancelCheck();
    showForm(false);
  }
  return (
    <Popover label="Fast mode" side="top" width={360} className="p-3!" {...popover}>
      <h2 className="font-semibold">Fast mode</h2>
      <p className="mt-1 text-ink-secondary text-sm">
        The browser does whole jobs by itself (filling forms, searching, clicking through), several steps a second
        instead of one bot turn per click. Each step is decided on your own OpenRouter key, about $0.0002 a step; the
        bot itself still runs on Orvane.
      </p>
      {isFormShown ? (
        <form className="mt-3 grid gap-2" onSubmit={submit}>
          <TextField
            type="password"
            autoComplete="off"
            spellCheck={false}
            label="OpenRouter key"
            placeholder={`${FAST_KEY_PREFIX}…`}
            value={typedKey}
            onChange={({ currentTarget }) => {
              setTypedKey(currentTarget.value);
              clearOutcome();
            }}
          />
          <div className="flex flex-wrap items-center gap-1.5">
            <Button type="submit" variant="accent" busy={running !== undefined} disabled={!typedKey.trim()}>
              {isChecking ? "Checking…" : running === "store" ? "Saving…" : "Save"}
            </Button>
            {offersSaveAnyway && (
              <Button disabled={running !== undefined} onClick={() => saveKey("store")}>
                Save anyway
              </Button>
            )}
            {(fast.configured || isChecking) && (
              <Button variant="plain" disabled={running === "store"} onClick={cancel}>
                Cancel
              </Button>
            )}
            <span className="ms-auto text-sm">
              <TextLink onClick={() => openExternalLink(modelRouter(APP_CONFIG.modelRouterUrl).keysPage)}>
                Get a key
              </TextLink>
            </span>
          </div>
        </form>
      ) : (
        <>
          <div className="-mx-2 mt-2">
            <ToggleMenu label="Fast mode">
              <ToggleMenuItem
                icon={<Zap />}
                title="Use fast mode"
                detail={
                  fast.enabled ? "On: the bot hands browser jobs to this computer" : "Off: the bot clicks step by step"
                }
                on={fast.enabled}
                onPress={() => void runWork("switch", () => thisPc?.setFastEnabled(!fast.enabled))}
              />
            </ToggleMenu>{" "}
          </div>
          {fast.usage.runs > 0 && (
            <p className="mt-1 whitespace-pre-line text-ink-secondary text-sm">{usageLines(fast.usage)}</p>
          )}
          <div className="mt-3 flex flex-wrap gap-1.5">
            <Button
              busy={running === "test"}
              disabled={running === "remove"}
              onClick={() => void runWork("test", () => testAndReport())}
            >
              {running === "test" ? "Testing…" : "Test key"}
            </Button>
            <Button disabled={running !== undefined} onClick={() => showForm(true)}>
              Replace key
            </Button>
            <Button
              variant="plain"
              busy={running === "remove"}
              disabled={running === "test"}
              onClick={() => void runWork("remove", async () => thisPc?.setFastKey(null))}
            >
              {running === "remove" ? "Removing…" : "Remove key"}
            </Button>
          </div>
        </>
      )}
      {outcome && (
        <p
          role="status"
          className={classNames("wrap-anywhere mt-2 text-sm", outcome.ok ? "text-success" : "text-danger")}
        >
          {keyTestText(outcome)}
        </p>
      )}
      {zoravarSupported && !zoravarControl && (
        <p className="mt-2 text-sm text-warning">
          Turn on "Apps, mouse and keyboard" in the folder menu: fast mode drives the browser.
        </p>
      )}
      <footer className="mt-3 flex items-end gap-3 border-t pt-2.5 text-ink-secondary text-sm">
        <p className="flex-1">
          {`Your key stays on this computer, encrypted by ${SYSTEMS[platform] ?? "your system"}, and goes only to OpenRouter. So does the text of the page being worked on; password fields never do. Stop works as always.`}
        </p>
        <Button onClick={popover.onClose}>Done</Button>
      </footer>
    </Popover>
  );
}

const SYSTEMS: Readonly<Record<string, string>> = { darwin: "macOS", win32: "Windows" };

/** Tests the given key or, without one, the stored key. Never rejects. */
async function testKey(key: string | undefined): Promise<KeyTest> {
  const { testFast } = desktopBridge()?.localComputer ?? {};
  if (!testFast) return { ok: false, error: "This version of Orvane Zoravar cannot test keys." };
  try {
    return parseKeyTest(await testFast(key));
  } catch (error) {
    return { ok: false, error: bridgeErrorText(error) };
  }
}
