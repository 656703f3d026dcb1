import { isDeepEqual } from "@shared/values/deep-equal";

/**
 * The fields of a form that differ from the record that it edits. Send only these: another window, a member or the bot
 * itself may have changed the others meanwhile.
 */
export function changedFields(record: object, form: object): object {
  return Object.fromEntries(
    Object.entries(form).filter(([name, value]) => !isDeepEqual(value, Reflect.get(record, name))),
  );
}
