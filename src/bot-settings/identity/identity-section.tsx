import { Maximize2 } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { BOT_FIELD_LIMITS } from "@/lib/bots/field-limits";
import { formatNumber } from "@/lib/language/format-number";
import { isWindowBlur } from "@/lib/overlays/focus";
import { Button, TextArea, TextField } from "@/ui";
import { Hint, RefusedNote } from "../section-parts";
import type { SectionProps } from "../use-bot-settings-derived";
import { type ProfileText, useProfileText } from "../use-profile-text";
import { BotAvatarEditor } from "./avatar-editor";
import { BotInstructionsDialog } from "./instructions-dialog";

const COUNTER_FROM_LENGTH = 3000;

export function BotIdentitySection({ bot, derived }: SectionProps) {
  const name = useProfileText(bot.id, "name", bot.name);
  const title = useProfileText(bot.id, "title", bot.title);
  const blurb = useProfileText(bot.id, "description", bot.description);
  const [isDialogOpen, setDialogOpen] = useState(false);
  const viewFull = (
    <Button
      variant="plain"
      className="-my-1"
      icon={<Maximize2 className="size-3.5" />}
      onClick={() => setDialogOpen(true)}
    >
      View full
    </Button>
  );
  return (
    <>
      <BotAvatarEditor bot={bot} onPatch={derived.patch} />
      <LabeledField label="Name" field={name}>
        {(input) => (
          <TextField
            {...input}
            maxLength={BOT_FIELD_LIMITS.name}
            onBlur={(event) => isWindowBlur(event) || name.text.trim() || name.discard()}
          />
        )}
      </LabeledField>
      <LabeledField label="Title" field={title}>
        {(input) => (
          <TextField {...input} maxLength={BOT_FIELD_LIMITS.title} placeholder="Describe what your agent does" />
        )}
      </LabeledField>
      <LabeledField label="Blurb" field={blurb} action={viewFull}>
        {(input) => (
          <TextArea
            {...input}
            resizable
            rows={4}
            maxLength={BOT_FIELD_LIMITS.description}
            placeholder="One line on what this bot is for"
          />
        )}
      </LabeledField>
      <div className="-mt-1.5 flex items-baseline gap-3">
        <Hint className="flex-1">
          Shown in rosters, on the phone, and to other bots. Standing instructions belong in Soul, which has room for a
          full document.
        </Hint>
        {blurb.text.length > COUNTER_FROM_LENGTH && (
          <span className="fact text-ink-secondary">
            {formatNumber(blurb.text.length)} / {formatNumber(BOT_FIELD_LIMITS.description)}
          </span>
        )}
      </div>
      {isDialogOpen && <BotInstructionsDialog bot={bot} onClose={() => setDialogOpen(false)} />}
    </>
  );
}

interface InputProps {
  readonly id: string;
  readonly value: string;
  readonly "aria-invalid": boolean;
  readonly onChange: (event: { readonly target: { readonly value: string } }) => void;
}

interface LabeledFieldProps {
  readonly label: string;
  readonly field: ProfileText;
  readonly action?: ReactNode;
  readonly children: (input: InputProps) => ReactNode;
}

function LabeledField({ label, field, action, children }: LabeledFieldProps) {
  const id = useId();
  return (
    <div className="grid grid-cols-1 gap-1.5">
      <div className="flex items-center justify-between">
        <label htmlFor={id} className="font-medium">
          {label}
        </label>
        {action}
      </div>
      {children({
        id,
        value: field.text,
        "aria-invalid": field.isUnsaved,
        onChange: ({ target }) => field.change(target.value),
      })}
      <RefusedNote field={field} />
    </div>
  );
}
