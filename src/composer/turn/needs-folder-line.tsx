import { FolderPlus } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { ThreadPlace } from "@/this-pc";
import { Banner, Button } from "@/ui";

/** Explains that a thread on this computer needs a folder before anything can be sent. */
export function NeedsFolderLine({ name, place }: { readonly name: string; readonly place: ThreadPlace }) {
  if (!place.needsFolder) return null;
  return (
    <div className="mb-1.5">
      <Banner
        tone="accent"
        action={
          <Button icon={<FolderPlus />} busy={place.work === "folder"} onClick={() => void place.chooseFolder()}>
            {translate("composer.thisPc.chooseFolder")}
          </Button>
        }
      >
        {translate("composer.thisPc.needsFolder", { name })}
      </Banner>
    </div>
  );
}
