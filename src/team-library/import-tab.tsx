import { FileText } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, FileDropZone, Spinner, TextField } from "@/ui";

export const RECIPES_SITE_URL = `${APP_CONFIG.webUrl}/recipes`;

const ACCEPTED_FILES = ".md,.json,.nibbbackup.json,.nibbteam.json,text/markdown,application/json";

export interface ImportTabProps {
  readonly link: string;
  readonly isLinkLoading: boolean;
  readonly isFileLoading: boolean;
  readonly onLinkChange: (link: string) => void;
  readonly onLoadLink: () => void;
  readonly onFile: (file: File) => void;
}

/** Loads a recipe from a file or a link. */
export function ImportTab({ link, isLinkLoading, isFileLoading, onLinkChange, onLoadLink, onFile }: ImportTabProps) {
  return (
    <section>
      <h2 className="mb-3 font-medium">{translate("recipes.own")}</h2>
      <div className="grid gap-3 md:grid-cols-2">
        <FileDropZone accept={ACCEPTED_FILES} className="min-h-44 bg-card" onFile={onFile}>
          {isFileLoading ? <Spinner /> : <FileText className="size-5 text-ink-secondary" />}
          <span className="font-medium">{translate("recipes.chooseFile")}</span>
          <span className="text-ink-secondary">{translate("recipes.dropFile")}</span>
        </FileDropZone>
        <form
          className="flex flex-col justify-center rounded-lg border bg-card p-5"
          onSubmit={(event) => {
            event.preventDefault();
            onLoadLink();
          }}
        >
          <h3 className="font-medium">{translate("recipes.fromLink")}</h3>
          <p className="mt-1 mb-3 text-ink-secondary">{translate("recipes.fromLinkHint")}</p>
          <div className="flex gap-2">
            <TextField
              label={translate("recipes.link")}
              placeholder={`${RECIPES_SITE_URL.replace(/^https?:\/\//, "")}/…`}
              className="min-w-0 flex-1"
              autoCapitalize="off"
              autoCorrect="off"
              spellCheck={false}
              value={link}
              onChange={({ target }) => onLinkChange(target.value)}
            />
            <Button size="large" type="submit" busy={isLinkLoading} disabled={!link.trim() && !isLinkLoading}>
              {translate("recipes.load")}
            </Button>
          </div>
        </form>
      </div>
    </section>
  );
}
