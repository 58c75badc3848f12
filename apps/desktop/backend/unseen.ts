import { changedFields, copyOf, type Fields, fieldsOf, same } from "./merge";
import type { AnyRecord } from "./translation";

/** What has changed by itself in one record since its person last looked at it. */
interface News {
  was: Fields;
  now: Fields;
  /** The version that they have seen. */
  version: number | null;
}

const keyOf = (name: string, id: string): string => `${name}/${id}`;

function later(news: News | undefined, before: AnyRecord, after: Fields, version: number | null): News {
  const { was = {}, now = {}, version: seen = version } = news ?? {};
  const changed = changedFields(before, after);
  // What the person has written in the meantime, they know.
  const fresh = changed.filter((field) => !(field in now && same(now[field], before[field])));
  return {
    was: { ...was, ...copyOf(fieldsOf(before, fresh)) },
    now: { ...now, ...copyOf(fieldsOf(after, changed)) },
    version: seen,
  };
}

/**
 * People decide on what they see: the screen as they press a button, a question or a dialog as it opened. What
 * changes by itself from then on is noted here, so that their answer can be measured against what they had seen.
 */
export class Unseen {
  private news = new Map<string, News>();
  private readonly held = new Set<Map<string, News>>();

  /** Somebody looks: what stands there now is what they decide on. */
  look(): void {
    this.news = new Map();
  }

  /**
   * For a decision that has to wait, for an upload or the like, while its person may go on with something else. The
   * result brings back what was unseen when it was made.
   */
  hold(): () => void {
    const own = new Map(this.news);
    this.held.add(own);
    return () => {
      this.held.delete(own);
      this.news = new Map([...this.news, ...own]);
    };
  }

  /** A record is about to change by itself. */
  note(name: string, before: AnyRecord, after: Fields, version: number | null): void {
    const key = keyOf(name, before.id);
    for (const news of [this.news, ...this.held]) news.set(key, later(news.get(key), before, after, version));
  }

  /** The record as its person has it before their eyes; nothing when it stands there like that. */
  seen(name: string, record: AnyRecord): AnyRecord | undefined {
    const { was, now = {} } = this.news.get(keyOf(name, record.id)) ?? {};
    const fields = Object.keys(now).filter((field) => same(record[field], now[field]));
    return fields.length ? { ...copyOf(record), ...copyOf(fieldsOf(was, fields)) } : undefined;
  }

  /** The version that they have seen, where it is no longer the last one. */
  seenVersion(name: string, id: string): number | null | undefined {
    return this.news.get(keyOf(name, id))?.version;
  }

  /** The person was told that the record has changed. An open dialog still shows it as it was. */
  told(name: string, id: string, version: number | null): void {
    const key = keyOf(name, id);
    const news = this.news.get(key);
    if (news) this.news.set(key, { ...news, version });
  }
}
