/**
 * Tests of whether stored data can be used as it is, for records and optional fields that are dropped when they are
 * damaged. The readers in `fields.ts` give a damaged field a default instead.
 */
import { isNumber, isOneOf, isPlainObject, isText } from './fields';

export type Test = (value: unknown) => boolean;

/** One test for several fields. */
export type Rule<Field> = readonly [test: Test, fields: readonly Field[]];

export function oneOf(...choices: readonly unknown[]): Test {
  return value => isOneOf(value, choices);
}

/** Also passes a field that is absent or null. */
export function maybe(test: Test): Test {
  return value => value === undefined || value === null || test(value);
}

export function listOf(test: Test): Test {
  return value => Array.isArray(value) && value.every(item => test(item));
}

export function mapOf(test: Test): Test {
  return value => isPlainObject(value) && Object.values(value).every(entry => test(entry));
}

export const each = <Field extends string>(test: Test, ...fields: Field[]): Rule<Field> => [test, fields];
export const texts = <Field extends string>(...fields: Field[]) => each(isText, ...fields);
export const numbers = <Field extends string>(...fields: Field[]) => each(isNumber, ...fields);
export const optional = <Field>([test, fields]: Rule<Field>): Rule<Field> => [maybe(test), fields];

/** A record whose fields pass the rules. Fields without a rule may hold anything. */
export function shape<Shape>(...rules: Rule<keyof Shape & string>[]) {
  return (value: unknown): value is Shape =>
    isPlainObject(value) && rules.every(([test, fields]) => fields.every(key => test(value[key])));
}

/** For optional fields, whose readers have a default: removes those that fail their rule, in place. */
export function dropUnsoundFields<Shape extends object>(
  record: Shape,
  ...rules: Rule<NoInfer<keyof Shape & string>>[]
): Shape {
  for (const [test, fields] of rules) for (const key of fields) if (!test(record[key])) delete record[key];
  return record;
}
