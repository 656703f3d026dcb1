import { Check, ChevronDown, Folder, Pin, Search, Square, Trash2 } from "lucide-react";
import { useState } from "react";
import { shortcutLabel } from "@/lib/keyboard/shortcuts";
import { translate } from "@/lib/language/translate";
import { Badge, Button, Chip, IconButton, KeyCap, Skeleton, Spinner, Switch, Tooltip } from "@/ui";
import { Specimen, States } from "./specimen";

const VARIANTS = ["accent", "raised", "plain", "danger"] as const;

const noop = () => {};

export function Buttons() {
  const [isPinned, setPinned] = useState(true);
  const [isOn, setOn] = useState(true);
  return (
    <>
      <Specimen name="Button">
        <States>
          {VARIANTS.map((variant) => (
            <Button key={variant} variant={variant}>
              {translate("common.save")}
            </Button>
          ))}
        </States>
        <States>
          {VARIANTS.map((variant) => (
            <Button key={variant} variant={variant} disabled>
              {translate("common.save")}
            </Button>
          ))}
        </States>
        <States>
          <Button size="large" icon={<Check />} variant="accent">
            {translate("common.save")}
          </Button>
          <Button size="large">{translate("common.cancel")}</Button>
          <Button size="large" busy>
            {translate("common.checking")}
          </Button>
        </States>
      </Specimen>
      <Specimen name="IconButton">
        <States>
          <IconButton
            icon={<Search />}
            label={translate("chat.find")}
            hint={translate("chat.findShortcut", { keys: shortcutLabel("find-conversation") ?? "" })}
          />
          <IconButton
            icon={<Pin />}
            label={translate("chat.pinMessage")}
            pressed={isPinned}
            onClick={() => setPinned(!isPinned)}
          />
          <IconButton icon={<Square />} label={translate("chat.stop")} variant="raised" />
          <IconButton icon={<Check />} label={translate("common.save")} variant="accent" size="large" />
          <IconButton icon={<Trash2 />} label={translate("common.delete")} variant="danger" />
          <IconButton icon={<Pin />} label={translate("chat.unpinMessage")} busy />
          <IconButton icon={<Pin />} label={translate("attach.unavailable")} disabled />
        </States>
      </Specimen>
      <Specimen name="Switch">
        <States>
          <Switch aria-label={translate("chat.pinMessage")} checked={isOn} onClick={() => setOn(!isOn)} />
          <Switch aria-label={translate("attach.unavailable")} checked={false} disabled />
          <Switch aria-label={translate("attach.unavailable")} checked disabled />
        </States>
      </Specimen>
      <Specimen name="Chip">
        <States>
          <Chip icon={<Folder className="size-3.5" />} onClick={noop}>
            {translate("composer.tray.homeFolder")}
          </Chip>
          <Chip onClick={noop}>
            {translate("composer.effort.title")}
            <ChevronDown className="size-3" />
          </Chip>
          <Chip outlined icon={<Square className="size-3" />}>
            {translate("chat.stop")}
          </Chip>
          <Chip outlined onClick={noop}>
            {translate("chat.retry")}
          </Chip>
        </States>
      </Specimen>
      <Specimen name="Badge">
        <States>
          {(["accent", "warning", "danger", "success"] as const).map((tone) => (
            <Badge key={tone} tone={tone}>
              3
            </Badge>
          ))}
          {(["accent", "warning", "danger", "success"] as const).map((tone) => (
            <Badge key={tone} tone={tone} solid label={translate("rooms.unreadAria", { count: 12 })}>
              12
            </Badge>
          ))}
        </States>
      </Specimen>
      <Specimen name="KeyCap">
        <KeyCap>Ctrl K</KeyCap>
      </Specimen>
      <Specimen name="Tooltip">
        <Tooltip text={translate("chat.pinHint")}>
          <Button>Tooltip</Button>
        </Tooltip>
      </Specimen>
      <Specimen name="Spinner">
        <States>
          <Spinner label={translate("common.checking")} />
          <span className="text-ink-secondary">{translate("common.checking")}</span>
        </States>
      </Specimen>
      <Specimen name="Skeleton">
        <div className="flex items-center gap-3">
          <Skeleton className="size-8 rounded-lg" />
          <div className="grid gap-2">
            <Skeleton className="h-2.5 w-24" />
            <Skeleton className="h-2 w-52" />
          </div>
        </div>
      </Specimen>
    </>
  );
}
