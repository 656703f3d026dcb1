import { translate } from "@/lib/language/translate";
import { TeamDialog } from "@/sidebar";
import { ModalShell } from "@/ui";
import type { TeamAction } from "./canvas/team-menu";
import { TeamInstructionsEditor } from "./instructions/team-instructions-editor";
import type { TeamSection } from "./model/team-section";

export type OpenTeamDialog = { readonly kind: "create" } | { readonly kind: TeamAction; readonly section: TeamSection };

interface TeamDialogsProps {
  readonly dialog: OpenTeamDialog;
  readonly onClose: () => void;
  readonly onDelete: (team: string) => void;
}

export function TeamDialogs({ dialog, onClose, onDelete }: TeamDialogsProps) {
  switch (dialog.kind) {
    case "create":
      return <TeamDialog mode={{ kind: "create" }} onClose={onClose} />;
    case "add-bots":
      return <TeamDialog mode={{ kind: "add", team: dialog.section.key }} onClose={onClose} />;
    case "rename":
      return <TeamDialog mode={{ kind: "rename", team: dialog.section.key }} onClose={onClose} />;
    case "edit-instructions":
      return <TeamInstructionsEditor section={dialog.section.key} label={dialog.section.name} onClose={onClose} />;
    case "delete":
      return (
        <ModalShell
          open
          title={translate("team.deleteTitle", { name: dialog.section.key })}
          body={translate("team.deleteDescription")}
          confirmLabel={translate("team.delete")}
          onCancel={onClose}
          onConfirm={() => {
            onClose();
            onDelete(dialog.section.key);
          }}
        />
      );
  }
}
