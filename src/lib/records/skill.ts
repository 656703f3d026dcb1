/** A skill from the account's catalogue, and whether one bot may use it. */
export interface LearnedSkill {
  readonly name: string;
  readonly description: string;
  readonly enabled: boolean;
  readonly source: string;
  readonly warnings: readonly string[];
}

/** The latest version of a skill in the user's library. */
export interface LibrarySkill {
  readonly name: string;
  readonly version: number;
  readonly description: string;
  /** Who saved the skill; "agent" if a bot did. */
  readonly saved_by: string;
  readonly updated_at: string;
}

/** One version of a library skill, with the list of all its versions. */
export interface LibrarySkillDetail {
  readonly name: string;
  readonly version: number;
  readonly body: string;
  readonly description: string;
  readonly versions: readonly {
    readonly version: number;
    readonly saved_by: string;
    readonly created_at: string;
    readonly note: string;
  }[];
}
