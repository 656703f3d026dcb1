import { Check, Copy } from "lucide-react";
import { useState } from "react";
import { IconButton, MenuItem, PopoverMenu, usePopover } from "@/ui";
import { copyText } from "../../actions/clipboard";
import { type VariablesFormat, variablesForCode } from "../../model/tokens/tokens-for-code";
import { useDesignSession } from "../../session-context";

const LABEL = "Copy variables";
const FORMATS = [
  { format: "css", title: "As CSS", detail: "Custom properties, one block per mode" },
  { format: "json", title: "As JSON", detail: "Each variable's type, value and modes" },
] as const;

export function CopyVariablesMenu({ tokens }: { readonly tokens: string }) {
  const session = useDesignSession();
  const menu = usePopover();
  const [copied, setCopied] = useState<VariablesFormat>();
  if (!tokens.trim()) return null;

  async function copyVariables(format: VariablesFormat) {
    menu.close();
    if (await copyText(session, variablesForCode(tokens, format))) setCopied(format);
  }

  return (
    <>
      <IconButton
        label={LABEL}
        hint={copied ? `Copied as ${copied.toUpperCase()}` : "Copy variables for code"}
        icon={copied ? <Check /> : <Copy />}
        {...menu.trigger}
        onClick={() => {
          setCopied(undefined);
          menu.trigger.onClick();
        }}
      />
      <PopoverMenu label={LABEL} width={220} align="end" {...menu.popover}>
        {FORMATS.map(({ format, ...item }) => (
          <MenuItem key={format} compact wrap {...item} onClick={() => copyVariables(format)} />
        ))}
      </PopoverMenu>
    </>
  );
}
