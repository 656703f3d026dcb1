import { Archive, Copy, Pencil, Pin, Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { showError, showNotice } from "@/lib/notices/notices";
import {
  BottomSheet,
  Button,
  Dialog,
  EmptyPage,
  ListRow,
  MenuItem,
  ModalShell,
  PopoverMenu,
  SideSheet,
  TextField,
  usePopover,
} from "@/ui";
import { Specimen, States } from "./specimen";

export function Layers() {
  return (
    <>
      <Specimen name="Dialog">
        <DialogSamples />
      </Specimen>
      <Specimen name="ModalShell">
        <ConfirmSample name="ModalShell" />
      </Specimen>
      <Specimen name="ConfirmDialog">
        <States>
          <ConfirmSample name="ConfirmDialog" tone="neutral" />
          <ConfirmSample name="Three buttons" hasSecondary />
        </States>
      </Specimen>
      <Specimen name="SideSheet">
        <SideSheetSample />
      </Specimen>
      <Specimen name="BottomSheet">
        <SheetSample />
      </Specimen>
      <Specimen name="ListRow">
        <div className="w-full max-w-80 rounded-lg border p-1">
          <SheetRows onPick={() => {}} />
          <ListRow label={translate("attach.file")} hint={translate("attach.fileTooLarge")} />
        </div>
      </Specimen>
      <Specimen name="Notice">
        <NoticeSample />
      </Specimen>
    </>
  );
}

function DialogSamples() {
  const [shown, setShown] = useState<"plain" | "wide">();
  const close = () => setShown(undefined);
  return (
    <States>
      <Button onClick={() => setShown("plain")}>Dialog</Button>
      <Button onClick={() => setShown("wide")}>Wide</Button>
      {shown && (
        <Dialog
          title={translate("botProfile.allSettings")}
          description={translate("chat.emptyPrompt")}
          wide={shown === "wide"}
          onClose={close}
          footer={
            <>
              <Button size="large" onClick={close}>
                {translate("common.cancel")}
              </Button>
              <Button size="large" variant="accent" onClick={close}>
                {translate("common.save")}
              </Button>
            </>
          }
        >
          <div className="grid justify-items-start gap-3">
            <TextField label={translate("rename.aria")} defaultValue="Ledger" className="w-full" />
            <MenuInDialog />
          </div>
        </Dialog>
      )}
    </States>
  );
}

/** A confirmation opened from a menu inside a dialog: three stacked layers that close one at a time. */
function MenuInDialog() {
  const menu = usePopover();
  const [isAsking, setAsking] = useState(false);
  const stopAsking = () => setAsking(false);
  return (
    <>
      <Button {...menu.trigger}>PopoverMenu</Button>
      <PopoverMenu label={translate("chat.messageActions")} {...menu.popover}>
        <MenuItem
          compact
          icon={<Trash2 />}
          title="ModalShell"
          onClick={() => {
            menu.close();
            setAsking(true);
          }}
        />
        <MenuItem compact icon={<Pin />} title={translate("attention.pin")} onClick={menu.close} />
      </PopoverMenu>
      <ModalShell
        open={isAsking}
        title={translate("rooms.archiveTitle", { name: "general" })}
        body={translate("rooms.archiveBody")}
        confirmLabel={translate("rooms.archive")}
        onCancel={stopAsking}
        onConfirm={stopAsking}
      />
    </>
  );
}

function SideSheetSample() {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Button onClick={() => setOpen(true)}>SideSheet</Button>
      {isOpen && (
        <SideSheet
          label={translate("botProfile.allSettings")}
          title={translate("botProfile.allSettings")}
          description={translate("chat.emptyPrompt")}
          onClose={close}
          footer={
            <Button size="large" variant="accent" onClick={close}>
              {translate("common.save")}
            </Button>
          }
        >
          <EmptyPage icon={<Archive />} title={translate("rooms.archive")} text={translate("rooms.archiveBody")} />
        </SideSheet>
      )}
    </>
  );
}

interface ConfirmSampleProps {
  readonly name: string;
  readonly tone?: "danger" | "neutral";
  readonly hasSecondary?: boolean;
}

function ConfirmSample({ name, tone, hasSecondary = false }: ConfirmSampleProps) {
  const [isOpen, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const close = () => setOpen(false);
  return (
    <>
      <Button ref={button} onClick={() => setOpen(true)}>
        {name}
      </Button>
      <ModalShell
        open={isOpen}
        tone={tone}
        title={translate("rooms.deleteOlderTitle", { name: "{name}" })}
        body={translate("rooms.deleteOlderBody")}
        confirmLabel={translate("common.delete")}
        secondaryLabel={hasSecondary ? translate("rooms.archive") : undefined}
        onSecondary={hasSecondary ? close : undefined}
        onCancel={close}
        onConfirm={close}
        returnFocusRef={button}
      />
    </>
  );
}

function SheetSample() {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Button onClick={() => setOpen(true)}>BottomSheet</Button>
      <BottomSheet open={isOpen} title="Scout" onClose={close}>
        <SheetRows onPick={close} />
      </BottomSheet>
    </>
  );
}

function SheetRows({ onPick }: { readonly onPick: () => void }) {
  return (
    <>
      <ListRow icon={<Pencil className="size-5" />} label={translate("rename.aria")} onClick={onPick} />
      <ListRow icon={<Pin className="size-5" />} label={translate("attention.unpin")} active onClick={onPick} />
      <ListRow
        icon={<Copy className="size-5" />}
        label={translate("chat.copyMessage")}
        hint={translate("chat.table.copyCsv")}
        onClick={onPick}
      />
      <ListRow icon={<Archive className="size-5" />} label={translate("rooms.archive")} onClick={onPick}>
        <span className="text-ink-secondary text-sm">3</span>
      </ListRow>
    </>
  );
}

function NoticeSample() {
  const undo = { label: translate("common.undo"), run: () => {} };
  return (
    <>
      <Button onClick={() => showNotice({ text: translate("chat.table.copied"), action: undo })}>Notice</Button>
      <Button onClick={() => showError("503 Service Unavailable", { title: translate("common.save") })}>Error</Button>
    </>
  );
}
