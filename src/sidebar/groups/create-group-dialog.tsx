import { type FormEvent, useId, useState } from "react";
import { z } from "zod";
import { trackEvent } from "@/lib/analytics/analytics";
import { useKeptInput } from "@/lib/drafts/kept-input";
import { translate } from "@/lib/language/translate";
import { useAppStore, useDispatch } from "@/store";
import { TEAM_NAME_LENGTH } from "@/store/team-requests";
import { BotChecklist, Button, Dialog, TextField } from "@/ui";

const NAME_LENGTH = 100;

const typedShape = z.object({ name: z.string(), team: z.string() });
const NOTHING_TYPED = { name: "", team: "" };

export function CreateGroupDialog({ onClose }: { readonly onClose: () => void }) {
  const dispatch = useDispatch();
  const bots = useAppStore((state) => state.bots.filter(({ hidden }) => !hidden));
  const typed = useKeptInput("new group chat", NOTHING_TYPED, typedShape);
  const { name, team } = typed.value;
  const [pickedIds, setPickedIds] = useState<ReadonlySet<string>>(new Set());
  const [isCreating, setCreating] = useState(false);
  const formId = useId();

  function create(event: FormEvent) {
    event.preventDefault();
    if (pickedIds.size === 0 || isCreating) return;
    setCreating(true);
    const section = team.trim() || undefined;
    dispatch({
      type: "createGroup",
      memberIds: [...pickedIds],
      name: name.trim() || undefined,
      section,
      onCreated() {
        typed.discard();
        onClose();
      },
      onError: () => setCreating(false), // the dialog stays open and keeps the input
    });
    trackEvent("room_created", { members: pickedIds.size, context: section !== undefined });
  }
  return (
    <Dialog
      title={translate("sidebar.newChannel.title")}
      isCloseDisabled={isCreating}
      onClose={() => !isCreating && onClose()}
      footer={
        <Button
          type="submit"
          form={formId}
          size="large"
          variant="accent"
          busy={isCreating}
          disabled={pickedIds.size === 0}
        >
          {submitLabel(pickedIds.size)}
        </Button>
      }
    >
      <form id={formId} className="flex flex-col gap-2" onSubmit={create}>
        <TextField
          autoFocus
          label={translate("sidebar.newChannel.title")}
          placeholder={translate("sidebar.newChannel.name")}
          maxLength={NAME_LENGTH}
          value={name}
          onChange={({ target }) => typed.change({ name: target.value, team })}
        />
        <TextField
          label={translate("sidebar.newChannel.contextAria")}
          placeholder={translate("sidebar.newChannel.context")}
          maxLength={TEAM_NAME_LENGTH}
          value={team}
          onChange={({ target }) => typed.change({ name, team: target.value })}
        />
        <BotChecklist
          bots={bots}
          pickedIds={pickedIds}
          onChange={setPickedIds}
          emptyHint={translate("sidebar.newChannel.emptyHint")}
        />
      </form>
    </Dialog>
  );
}

function submitLabel(count: number): string {
  if (count === 0) return translate("sidebar.newChannel.create");
  return count === 1
    ? translate("sidebar.newChannel.createOne")
    : translate("sidebar.newChannel.createMany", { count });
}
