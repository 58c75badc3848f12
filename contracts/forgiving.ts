import { z } from "zod";
import type { Codec, Entity, WireRecord } from "./entity";
import { POLICIES, type Principal } from "./policy";
import { isRecord } from "./values";
import { DateOnly, IsoDateTime, isDateTime, looksLikeDay, SERVER_MANAGED_KEYS } from "./wire";

/**
 * What a field with an unknown value reads as, where the usual default would open what may be closed, or
 * claim something that never happened.
 */
const CAREFUL: Readonly<Record<string, WireRecord>> = {
  tasks: { private: true, shared: false },
  leaves: { status: "wait1" },
  // An empty list of folders opens all of them.
  staff: { menusFull: false, folders: [""], pub: { company: false, proposal: false, lineup: false } },
  guides: { lock: "pm" },
  influencers: { proposalOk: false },
  contracts: { status: "signed" },
  files: { pmOnly: true },
};

/** Fields that stay as they are: their screens have words for values that they do not know. */
const IN_WORDS: Readonly<Record<string, readonly string[]>> = {
  projects: ["status"],
  acts: ["type"],
  channels: ["plat"],
};

/** A codec that also reads what other versions wrote. */
export interface ForgivingCodec extends Codec {
  /** The page's record as every screen can draw it. `toLegacy` keeps what is odd. */
  forScreens: Codec["toLegacy"];
}

type Test = (value: unknown) => boolean;

/**
 * Whether screens can work with a value of this type. Bounds of texts are the server's matter: what is too long for it
 * reads as well. Written by hand, because a start tests millions of values.
 */
function testOf(type: z.core.$ZodType): Test {
  if (type === DateOnly) return looksLikeDay;
  if (type === IsoDateTime) return isDateTime;
  if (type instanceof z.ZodDefault) return testOf(type.unwrap());
  if (type instanceof z.ZodNullable || type instanceof z.ZodOptional) {
    const fits = testOf(type.unwrap());
    const nothing = type instanceof z.ZodNullable ? null : undefined;
    return (value) => value === nothing || fits(value);
  }
  if (type instanceof z.ZodString) return (value) => typeof value === "string";
  if (type instanceof z.ZodBoolean) return (value) => typeof value === "boolean";
  if (type instanceof z.ZodNumber) {
    const [least, most] = [type.minValue ?? -Infinity, type.maxValue ?? Infinity];
    return (value) => typeof value === "number" && value >= least && value <= most;
  }
  if (type instanceof z.ZodEnum) {
    const known = new Set<unknown>(type.options);
    return (value) => known.has(value);
  }
  if (type instanceof z.ZodArray) {
    const fits = testOf(type.element);
    return (value) => Array.isArray(value) && value.every(fits);
  }
  if (type instanceof z.ZodRecord) {
    const fits = testOf(type.valueType);
    return (value) => isRecord(value) && Object.values(value).every(fits);
  }
  if (type instanceof z.ZodObject) {
    const parts = Object.entries(type.shape).map(([key, part]) => [key, testOf(part)] as const);
    return (value) => isRecord(value) && parts.every(([key, fits]) => fits(value[key]));
  }
  return () => true;
}

/** The empty value of this type. */
function emptyOf(type: z.core.$ZodType): unknown {
  if (type instanceof z.ZodDefault) return type.def.defaultValue;
  if (type instanceof z.ZodNullable) return null;
  if (type instanceof z.ZodOptional) return undefined;
  return [[], {}, 0, false, ...(type instanceof z.ZodEnum ? type.options : [])].find(testOf(type)) ?? "";
}

/** As much of the value as can be read: one odd entry costs itself, not its list. */
function readable(type: z.core.$ZodType, value: unknown, otherwise: unknown = emptyOf(type)): unknown {
  if (testOf(type)(value)) return value;
  if (type instanceof z.ZodDefault || type instanceof z.ZodNullable || type instanceof z.ZodOptional)
    return readable(type.unwrap() as z.ZodType, value, otherwise);
  if (type instanceof z.ZodArray && Array.isArray(value)) {
    const { element } = type;
    return value
      .filter((entry) => isRecord(entry) || testOf(element)(entry))
      .map((entry) => readable(element, entry));
  }
  if (type instanceof z.ZodRecord && isRecord(value))
    return Object.fromEntries(Object.entries(value).filter(([, entry]) => testOf(type.valueType)(entry)));
  if (type instanceof z.ZodObject && isRecord(value))
    return {
      ...value,
      ...Object.fromEntries(
        Object.entries(type.shape).map(([key, part]) => [key, readable(part, value[key])]),
      ),
    };
  return otherwise;
}

/** What only the server writes, and what it keeps back from some people: missing there, it stays missing here. */
function mayLack(name: string): ReadonlySet<string> {
  const nobody: Principal = { staffId: "", perm: "member", menus: null };
  return new Set([...SERVER_MANAGED_KEYS, ...(POLICIES[name]?.maskFields?.({}, nobody) ?? [])]);
}

/**
 * Records outlive the version that wrote them, and pages the server that they were opened from. What this version
 * cannot read of a record reads as its kind's default, so that one record never stops a screen. As the page knows the
 * record that way too, saving another field leaves the odd one on the server as it was.
 */
export function forgiving({ name, schema }: Entity, codec: Codec): ForgivingCodec {
  const fields = Object.entries(schema.shape).map(([key, given]) => {
    const type = IN_WORDS[name]?.includes(key) ? z.string() : given;
    return { key, type, fits: testOf(type) };
  });
  const lacking = mayLack(name);
  const usual = { ...codec.fromLegacy({ id: "" }), ...CAREFUL[name] };
  return {
    ...codec,
    forScreens(wire) {
      let read = wire;
      for (const { key, type, fits } of fields) {
        const value = wire[key];
        if (fits(value) || (value === undefined && lacking.has(key))) continue;
        if (read === wire) read = { ...wire };
        read[key] = readable(type, value, testOf(type)(usual[key]) ? usual[key] : undefined);
      }
      return Object.assign(codec.toLegacy(read), codec.shown?.(read));
    },
  };
}
