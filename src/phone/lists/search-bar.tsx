import { X } from "lucide-react";
import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import { IconButton, SearchField } from "@/ui";

export interface SearchBarProps {
  readonly label: string;
  readonly placeholder?: string;
  readonly value: string;
  readonly onChange: (value: string) => void;
  /** Buttons beside the field. */
  readonly children?: ReactNode;
}

export function SearchBar({ label, placeholder = label, value, onChange, children }: SearchBarProps) {
  return (
    <div className="flex flex-none items-center gap-1 px-4 pb-2">
      <SearchField
        label={label}
        placeholder={placeholder}
        enterKeyHint="search"
        autoCapitalize="off"
        autoCorrect="off"
        className="h-11! min-w-0 flex-1 rounded-lg! text-lg [&_input::-webkit-search-cancel-button]:hidden"
        value={value}
        trailing={
          value && (
            <IconButton
              icon={<X />}
              label={translate("phone.close")}
              className="-mr-2.5"
              onClick={() => onChange("")}
            />
          )
        }
        onChange={({ target }) => onChange(target.value)}
      />
      {children}
    </div>
  );
}
