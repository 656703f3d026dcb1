import { ChevronDown, FilePen, Hand, type LucideIcon, ShieldAlert, ShieldCheck, SlidersHorizontal } from "lucide-react";
import { type MessageKey, translate } from "@/lib/language/translate";
import { documentationUrl, openExternalLink } from "@/lib/links/open-link";
import type { ApprovalMode } from "@/lib/records/approval";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, IconButton, MenuItem, PopoverMenu, usePopover } from "@/ui";
import { approvalModeOptions } from "./approval-mode-options";

const ICONS: Readonly<Record<ApprovalMode, LucideIcon>> = {
  ask: Hand,
  edits: FilePen,
  auto: ShieldCheck,
  full: ShieldAlert,
  custom: SlidersHorizontal,
};

/** Explains which of an engine's own modes are not offered here. */
const MISSING_MODES: Readonly<Record<string, MessageKey | undefined>> = {
  codex: "approvalMode.trustedLocalOnly",
  antigravityAgent: "approvalMode.antigravityLocalOnly",
};

export interface ApprovalModeMenuProps {
  readonly mode: ApprovalMode;
  readonly engine: Pick<EngineInstance, "displayName" | "driverKind">;
  /** Set while the bot is busy: the mode cannot change during a turn. */
  readonly disabled?: boolean;
  /** Also shows the mode's name, for use in a settings row. */
  readonly wide?: boolean;
  /** Whether the thread works on the user's own computer, where another setting decides what needs approval. */
  readonly isOnThisPc?: boolean;
  readonly onSelect: (mode: ApprovalMode) => void;
}

/** Picks the approval mode: how much a bot may do without asking. */
export function ApprovalModeMenu({
  mode,
  engine,
  disabled,
  wide = false,
  isOnThisPc,
  onSelect,
}: ApprovalModeMenuProps) {
  const menu = usePopover();
  const provider = engine.displayName;
  const Icon = ICONS[mode];
  const label = translate("approvalMode.triggerAria", { mode: translate(`approvalMode.${mode}.label`), provider });
  const hint = disabled ? translate("approvalMode.busy") : undefined;
  // Custom permissions can only be changed in the packaged desktop app, so this menu cannot leave that mode.
  const isLocked = mode === "custom";
  const otherNote = isOnThisPc ? "approvalMode.thisPc" : MISSING_MODES[engine.driverKind];
  const note = isLocked ? "approvalMode.customLocalOnlyDot" : otherNote;

  function selectMode(chosen: ApprovalMode) {
    menu.close();
    if (chosen !== mode) onSelect(chosen);
  }
  function learnMore() {
    menu.close();
    openExternalLink(documentationUrl(APP_CONFIG.webUrl));
  }
  return (
    <>
      {wide ? (
        <Button icon={<Icon />} aria-label={label} title={hint} disabled={disabled} {...menu.trigger}>
          {translate(`approvalMode.${mode}.label`)}
          <ChevronDown className="size-3.5" />
        </Button>
      ) : (
        <IconButton
          icon={<Icon />}
          label={label}
          hint={hint ?? translate(`approvalMode.${mode}.chip`)}
          size="large"
          disabled={disabled}
          {...menu.trigger}
          onMouseDown={(event) => event.preventDefault()} // the message box gets the focus back when the menu closes
        />
      )}
      <PopoverMenu
        label={translate("approvalMode.menuAria", { provider })}
        side={wide ? "bottom" : "top"}
        width={352}
        {...menu.popover}
      >
        <div className="flex items-baseline gap-3 px-2 pt-1.5 pb-2">
          <span className="flex-1 font-semibold">{translate("approvalMode.question", { provider })}</span>
          <button type="button" role="menuitem" className="flex-none rounded-xs text-accent-text" onClick={learnMore}>
            {translate("approvalMode.learnMore")}
          </button>
        </div>
        {approvalModeOptions(engine.driverKind).map((option) => {
          const OptionIcon = ICONS[option];
          return (
            <MenuItem
              key={option}
              role="menuitemradio"
              disabled={isLocked}
              hint={isLocked ? translate("approvalMode.customLocalOnly") : undefined}
              icon={<OptionIcon />}
              title={translate(`approvalMode.${option}.label`)}
              detail={translate(`approvalMode.${option}.desc`)}
              wrap
              selected={option === mode}
              onClick={() => selectMode(option)}
            />
          );
        })}
        {note && <p className="px-2 pt-1.5 pb-1 text-ink-secondary text-sm">{translate(note)}</p>}
      </PopoverMenu>
    </>
  );
}
