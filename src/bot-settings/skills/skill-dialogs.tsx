import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import type { LearnedSkill } from "@/lib/records/skill";
import { Banner, Button, Dialog, ErrorLine } from "@/ui";
import { SourceText } from "../section-parts";

interface SkillDialogProps {
  readonly skill: LearnedSkill;
  readonly text: string;
  readonly onClose: () => void;
}

export function SkillViewerDialog({ skill, text, onClose }: SkillDialogProps) {
  return (
    <Dialog wide title={skill.name} onClose={onClose}>
      <SkillText skill={skill} text={text} />
    </Dialog>
  );
}

interface SkillReviewDialogProps extends SkillDialogProps {
  readonly error: string;
  readonly isBusy: boolean;
  readonly onEnable: () => void;
}

export function SkillReviewDialog({ skill, text, error, isBusy, onClose, onEnable }: SkillReviewDialogProps) {
  return (
    <Dialog
      wide
      title={`Review ${skill.name} before enabling`}
      description={`Source: ${skill.source}`}
      onClose={() => isBusy || onClose()}
      footer={
        <>
          <Button size="large" disabled={isBusy} onClick={onClose}>
            Cancel
          </Button>
          <Button size="large" variant="accent" busy={isBusy} onClick={onEnable}>
            Enable reviewed skill
          </Button>
        </>
      }
    >
      <div className="grid grid-cols-1 gap-3">
        {skill.warnings.length > 0 && <Banner tone="warning">{skill.warnings.join(" · ")}</Banner>}
        <SkillText skill={skill} text={text} />
      </div>
      <ErrorLine text={error} />
    </Dialog>
  );
}

function SkillText({ skill, text }: Omit<SkillDialogProps, "onClose">) {
  return (
    <SourceText label={`Full SKILL.md for ${skill.name}`} className="max-h-[50dvh]">
      {revealHiddenText(text)}
    </SourceText>
  );
}
