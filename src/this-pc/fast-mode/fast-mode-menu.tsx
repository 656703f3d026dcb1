import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { FAST_KEY_PREFIX, modelRouter } from "@shared/this-pc/model-router";
import { Zap } from "lucide-react";
import { type FormEvent, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { openExternalLink } from "@/lib/links/open-link";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, Popover, TextField, TextLink, type usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ToggleMenu, ToggleMenuItem } from "../folder/toggle-menu-item";
import { type KeyTest, keyTestText, mayKeyBeGood, parseKeyTest, usageLines } from "./key-test";

export interface FastModeMenuProps {
  readonly status: LocalComputerStatus;
  readonly popover: ReturnType<typeof usePopover>["popover"];
}

/** Sets up fast mode, in which the browser on this computer does whole jobs by itself. */
export function FastModeMenu({ status, popover }: FastModeMenuProps) {
  const { fast, zoravarSupported, zoravarControl, platform } = status;
  const thisPc = desktopBridge()?.localComputer;
  const [isEditing, setEditing] = useState(!fast.configured);
  const [typedKey, setTypedKey] = useState("");
  const [work, setWork] = useState<"test" | "save" | "remove" | null>(null);
  const [result, setResult] = useState<KeyTest | null>(null);
  const [offersSaveAnyway, setOffersSaveAnyway] = useState(false);
  const isForm = isEditing || !fast.configured;

  function showForm(isShown: boolean) {
    setEditing(isShown);
    setTypedKey("");
    setResult(null);
    setOffersSaveAnyway(false);
  }
  async function run(kind: "save" | "remove" | null, action: () => Promise<unknown> | undefined) {
    setWork(kind);
    try {
      await action();
    } catch (error) {
      setResult({ ok: false, error: bridgeErrorText(error) });
    }
    setWork(null);
  }
  async function test(key?: string): Promise<KeyTest> {
    setWork("test");
    setResult(null);
    const tested = await testKey(key);
    setResult(tested);
    setWork(null);
    return tested;
  }
  async function save(isTested: boolean) {
    const key = typedKey.trim();
    if (!key || work) return;
    if (!isTested) {
      const tested = await test(key);
      if (!tested.ok) {
        setOffersSaveAnyway(mayKeyBeGood(tested));
        return;
      }
    }
    await run("save", async () => {
      await thisPc?.setFastKey(key);
      if (!fast.enabled) await thisPc?.setFastEnabled(true);
      setEditing(false);
      setTypedKey("");
      setOffersSaveAnyway(false);
    });
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    void save(false);
  }
  const remove = () =>
    run("remove", async () => {
      await thisPc?.setFastKey(null);
      showForm(true);
    });
  return (
    <Popover label="Fast mode" side="top" width={360} className="p-3!" {...popover}>
      <h2 className="font-semibold">Fast mode</h2>
      <p className="mt-1 text-ink-secondary text-sm">
        The browser does whole jobs by itself (filling forms, searching, clicking through), several steps a second
        instead of one bot turn per click. Each step is decided on your own OpenRouter key, about $0.0002 a step; the
        bot itself still runs on Orvane.
      </p>
      {isForm ? (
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
              setResult(null);
              setOffersSaveAnyway(false);
            }}
          />
          <div className="flex flex-wrap items-center gap-1.5">
            <Button type="submit" variant="accent" busy={work !== null} disabled={!typedKey.trim()}>
              {work === "test" ? "Checking…" : work === "save" ? "Saving…" : "Save"}
            </Button>
            {offersSaveAnyway && (
              <Button disabled={work !== null} onClick={() => void save(true)}>
                Save anyway
              </Button>
            )}
            {fast.configured && (
              <Button variant="plain" onClick={() => showForm(false)}>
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
                onPress={() => void run(null, () => thisPc?.setFastEnabled(!fast.enabled))}
              />
            </ToggleMenu>{" "}
          </div>
          {fast.usage.runs > 0 && (
            <p className="mt-1 whitespace-pre-line text-ink-secondary text-sm">{usageLines(fast.usage)}</p>
          )}
          <div className="mt-3 flex flex-wrap gap-1.5">
            <Button busy={work === "test"} disabled={work === "remove"} onClick={() => void test()}>
              {work === "test" ? "Testing…" : "Test key"}
            </Button>
            <Button disabled={work !== null} onClick={() => showForm(true)}>
              Replace key
            </Button>
            <Button variant="plain" busy={work === "remove"} disabled={work === "test"} onClick={() => void remove()}>
              {work === "remove" ? "Removing…" : "Remove key"}
            </Button>
          </div>
        </>
      )}
      {result && (
        <p
          role="status"
          className={classNames("wrap-anywhere mt-2 text-sm", result.ok ? "text-success" : "text-danger")}
        >
          {keyTestText(result)}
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
