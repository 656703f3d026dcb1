import { translate } from "@/lib/language/translate";
import { LoadingRows } from "@/ui";

export function LoadingMessages() {
  return (
    <div className="mx-auto w-full max-w-184 flex-1 px-6 pt-3">
      <LoadingRows label={translate("rooms.loadingOlder")} />
    </div>
  );
}
