import { ChevronDown, Code } from "lucide-react";
import { useStoredChoice } from "@/lib/storage/stored-choice";
import { Button, IconButton, MenuItem, MenuSeparator, PopoverMenu, Tooltip, usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";
import { codeFormatLabel, copyAsCode, openCopyDialog } from "../../actions/copy-code";
import { useDesignSession, useEditorState } from "../../session-context";
import { CODE_FORMATS, type CodeFormat } from "../code-formats";
import { rememberedCodeFormat } from "./export-settings";

/** Short labels for windows that are too narrow for the full ones. */
const SHORT_LABELS: Readonly<Record<CodeFormat, string>> = {
  html: "HTML",
  react: "React",
  tailwind: "Tailwind",
  vue: "Vue",
  svelte: "Svelte",
  swiftui: "SwiftUI",
  compose: "Compose",
};

/** A button that copies the selection as code, with a menu to choose the format. */
export function CodeFormatButton() {
  const session = useDesignSession();
  const isDisabled = useEditorState(({ selection }) => selection === null);
  const format = useStoredChoice(rememberedCodeFormat);
  const menu = usePopover();
  const label = codeFormatLabel(format);
  const hint = `Copy the selection as ${label}`;
  return (
    <span className="flex flex-none items-center whitespace-nowrap">
      <Tooltip text={hint}>
        <Button
          variant="plain"
          aria-label={hint}
          className="min-h-button px-2"
          icon={<Code />}
          disabled={isDisabled}
          onClick={() => copyAsCode(session, format)}
        >
          <span className="max-[1500px]:hidden">Copy {label}</span>
          <span className="hidden max-[1500px]:inline max-[1179px]:hidden">{SHORT_LABELS[format]}</span>
        </Button>
      </Tooltip>
      <IconButton
        size="large"
        label="Choose a code format"
        icon={<ChevronDown className={classNames("size-3 transition-transform", menu.isOpen && "rotate-180")} />}
        className="max-w-6"
        disabled={isDisabled}
        {...menu.trigger}
      />
      <PopoverMenu label="Code format" width={256} align="end" {...menu.popover}>
        {CODE_FORMATS.map(({ id, label: title, detail }) => (
          <MenuItem
            key={id}
            compact
            role="menuitemradio"
            title={title}
            detail={detail}
            selected={id === format}
            onClick={() => {
              menu.close();
              rememberedCodeFormat.set(id);
              void copyAsCode(session, id);
            }}
          />
        ))}
        <MenuSeparator />
        <MenuItem
          compact
          title="Copy whole artboard"
          detail="Pick the language, see the code"
          onClick={() => {
            menu.close();
            openCopyDialog(session);
          }}
        />
      </PopoverMenu>
    </span>
  );
}
