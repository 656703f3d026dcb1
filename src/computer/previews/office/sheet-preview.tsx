import { useState } from "react";
import { Button } from "@/ui";
import { OfficeNotice } from "./office-notice";
import type { PreviewSheet } from "./read-sheets";
import { SheetGrid } from "./sheet-grid";

export function SheetPreview({ sheets }: { readonly sheets: readonly PreviewSheet[] }) {
  const [chosen, setChosen] = useState(0);
  const current = chosen < sheets.length ? chosen : 0;
  const sheet = sheets[current];
  if (!sheet) return <OfficeNotice text="This workbook has no sheets." />;
  return (
    <div className="flex size-full flex-col">
      <SheetGrid key={current} rows={sheet.rows} />
      {sheets.length > 1 && (
        <div className="flex flex-none gap-1 overflow-x-auto border-t p-1">
          {sheets.map(({ name }, index) => (
            <Button
              // biome-ignore lint/suspicious/noArrayIndexKey: names need not be unique
              key={index}
              variant={index === current ? "raised" : "plain"}
              aria-pressed={index === current}
              onClick={() => setChosen(index)}
            >
              {name}
            </Button>
          ))}
        </div>
      )}
    </div>
  );
}
