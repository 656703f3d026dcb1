import { Archive, Copy, Hand, MessageSquarePlus, Pencil, Pin, ShieldCheck, Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import {
  Button,
  FloatingMenu,
  KeyCap,
  MenuItem,
  MenuSection,
  MenuSeparator,
  PointPopoverMenu,
  Popover,
  PopoverMenu,
  TextField,
  usePopover,
} from "@/ui";
import { Specimen } from "./specimen";

export function Menus() {
  return (
    <>
      <Specimen name="MenuItem">
        <div role="menu" aria-label="MenuItem" className="w-full max-w-80 rounded-lg bg-card p-1 shadow-md">
          <ItemStates />
        </div>
      </Specimen>
      <Specimen name="MenuItem compact, MenuSeparator, MenuSection">
        <div role="menu" aria-label="MenuItem compact" className="w-62 rounded-lg bg-card p-1 shadow-md">
          <CompactItems onPick={() => {}} />
        </div>
      </Specimen>
      <Specimen name="PopoverMenu">
        <PopoverMenuSample />
      </Specimen>
      <Specimen name="FloatingMenu">
        <MenuAtButton name="FloatingMenu" Menu={FloatingMenu} />
      </Specimen>
      <Specimen name="PointPopoverMenu">
        <MenuAtButton name="PointPopoverMenu" Menu={PointPopoverMenu} />
        <p className="text-ink-secondary text-sm">A right click anywhere on this page opens one there.</p>
      </Specimen>
      <Specimen name="Popover">
        <PopoverSample />
      </Specimen>
    </>
  );
}

function ItemStates() {
  const [mode, setMode] = useState("ask");
  return (
    <>
      <MenuItem
        role="menuitemradio"
        icon={<Hand />}
        title={translate("approvalMode.ask.label")}
        detail={translate("approvalMode.ask.desc")}
        wrap
        selected={mode === "ask"}
        onClick={() => setMode("ask")}
      />
      <MenuItem
        role="menuitemradio"
        icon={<ShieldCheck />}
        title={translate("approvalMode.auto.label")}
        detail={translate("approvalMode.auto.desc")}
        selected={mode === "auto"}
        onClick={() => setMode("auto")}
      />
      <MenuItem icon={<Archive />} title={translate("attach.unavailable")} disabled />
      <MenuItem icon={<Trash2 />} title={translate("common.delete")} danger />
    </>
  );
}

export function CompactItems({ onPick }: { readonly onPick: () => void }) {
  return (
    <>
      <MenuItem compact icon={<MessageSquarePlus />} title={translate("botProfile.newThread")} onClick={onPick} />
      <MenuItem compact icon={<Pin />} title={translate("attention.pin")} selected onClick={onPick} />
      <MenuItem
        compact
        icon={<Pencil />}
        title={translate("rename.aria")}
        trailing={<KeyCap>F2</KeyCap>}
        onClick={onPick}
      />
      <MenuSeparator />
      <MenuItem compact icon={<Copy />} title={translate("chat.copyMessage")} disabled />
      <MenuSection title={translate("chat.messageActions")}>
        <MenuItem compact icon={<Trash2 />} title={translate("common.delete")} danger onClick={onPick} />
      </MenuSection>
    </>
  );
}

function PopoverMenuSample() {
  const menu = usePopover();
  return (
    <>
      <Button {...menu.trigger}>PopoverMenu</Button>
      <PopoverMenu label={translate("chat.messageActions")} width={248} {...menu.popover}>
        <CompactItems onPick={menu.close} />
      </PopoverMenu>
    </>
  );
}

function MenuAtButton({ name, Menu }: { readonly name: string; readonly Menu: typeof FloatingMenu }) {
  const button = useRef<HTMLButtonElement>(null);
  const [at, setAt] = useState<{ readonly x: number; readonly y: number }>();
  const close = () => setAt(undefined);
  function toggle() {
    const box = button.current?.getBoundingClientRect();
    setAt(at || !box ? undefined : { x: box.left, y: box.bottom + 6 });
  }
  return (
    <>
      <Button ref={button} aria-haspopup="menu" aria-expanded={at !== undefined} onClick={toggle}>
        {name}
      </Button>
      {at && (
        <Menu at={at} label={translate("chat.messageActions")} width={220} opener={button} onClose={close}>
          <CompactItems onPick={close} />
        </Menu>
      )}
    </>
  );
}

function PopoverSample() {
  const popover = usePopover("dialog");
  return (
    <>
      <Button {...popover.trigger}>Popover</Button>
      <Popover label={translate("rename.aria")} className="grid gap-2" {...popover.popover}>
        <TextField label={translate("rename.aria")} defaultValue="Ledger" />
        <Button variant="accent" onClick={popover.close}>
          {translate("common.save")}
        </Button>
      </Popover>
    </>
  );
}
