import { SNAPSHOT_DEVICES, type SnapshotDevice } from "@shared/design/website-import";
import { ignored } from "@shared/errors/ignored";
import { Monitor, Smartphone } from "lucide-react";
import { type FormEvent, useEffect, useId, useRef, useState } from "react";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { useAction } from "@/lib/local-api/use-action";
import { Button, Dialog, ErrorLine, Field, SegmentedControl, TextField } from "@/ui";
import { importWebsite } from "../actions/import-website";
import { useDesignSession } from "../session-context";

const ICONS: Readonly<Record<SnapshotDevice, typeof Monitor>> = { zoravar: Monitor, phone: Smartphone };

/**
 * Imports a web page as a board of layers. The dialog stays open until the import has succeeded; closing it cancels the
 * import.
 */
export default function ImportWebsiteDialog() {
  const session = useDesignSession();
  const formId = useId();
  const [address, setAddress] = useState("");
  const [device, setDevice] = useState<SnapshotDevice>("zoravar");
  const { isRunning, error, run } = useAction({ title: "The website was not imported" });
  const field = useRef<HTMLInputElement>(null);
  // Restore the focus, which the field lost while it was disabled.
  useEffect(() => {
    if (error) field.current?.focus();
  }, [error]);

  const close = () => session.editor.set({ importOpen: false });
  function cancel() {
    if (isRunning) session.bridge.cancelImport?.().catch(ignored("the import ends by itself"));
    close();
  }
  function submit(event: FormEvent) {
    event.preventDefault();
    const url = address.trim();
    if (url) void run(() => importWebsite(session, url, device), close);
  }
  return (
    <Dialog
      title="Import a website"
      description="The page becomes an artboard of layers that you can edit."
      onClose={cancel}
      footer={
        <>
          {isRunning && (
            <p role="status" className="mr-auto self-center text-ink-secondary">
              Loading the page…
            </p>
          )}
          <Button size="large" onClick={cancel}>
            Cancel
          </Button>
          <Button type="submit" form={formId} size="large" variant="accent" busy={isRunning} disabled={!address.trim()}>
            Import
          </Button>
        </>
      }
    >
      <form id={formId} onSubmit={submit}>
        <fieldset disabled={isRunning} className="flex flex-col gap-4 disabled:[&_button]:opacity-45">
          <TextField
            ref={field}
            autoFocus
            label="Website address"
            placeholder="example.com"
            inputMode="url"
            autoComplete="url"
            spellCheck={false}
            value={address}
            onChange={({ target }) => setAddress(target.value)}
          />
          <Field label="Width">
            {() => (
              <SegmentedControl variant="tiles" label="Width" options={DEVICES} value={device} onChange={setDevice} />
            )}
          </Field>
        </fieldset>
        <ErrorLine text={bridgeErrorText(error)} />
      </form>
    </Dialog>
  );
}

const DEVICES = (["zoravar", "phone"] as const).map((value) => {
  const { label, width } = SNAPSHOT_DEVICES[value];
  const Icon = ICONS[value];
  return {
    value,
    label: (
      <>
        <Icon className="size-5" />
        <span className="block leading-tight">
          {label}
          <span className="block font-normal text-ink-secondary text-sm">{width} wide</span>
        </span>
      </>
    ),
  };
});
