import type { Drawer, Page } from "../../tests/office";
import type { Story } from "./kinds";
import { fateOf, type Weather } from "./network";
import { Work } from "./work";

/** One person at one computer, who works, and a network, which fails. */
export class Seat {
  page: Page;
  work: Work;
  weather: Weather = "calm";
  /** Nobody works here now: locked, or the lid is shut. */
  away = false;
  private locked = false;

  constructor(
    private readonly story: Story,
    readonly person: string,
    private readonly label: string,
    readonly follows: boolean,
    private readonly drawer: Drawer,
  ) {
    this.page = this.open();
    this.work = new Work(story, this.page, (line) => this.say(line));
  }

  private say(line: string): void {
    this.story.say(`${this.label} ${line}`);
  }

  private open(): Page {
    const { office, chance, names, witness } = this.story;
    const fate: Page["options"]["fate"] = (request) => {
      const one = fateOf(request, this.weather, chance);
      if (request.method !== "GET" || process.env.GETS)
        this.say(`→ ${request.method} ${request.path} ${request.body ?? ""} ${JSON.stringify(one)}`);
      return one;
    };
    const page = office.open(names, { person: this.person, fate, drawer: this.drawer });
    witness.sees(page, this.label);
    return page;
  }

  /** Reads everything, and listens to colleagues where this person wants it. */
  async start(): Promise<void> {
    const { page } = this;
    // Whoever began to listen while a list is on its way would never hear of what has changed since it was asked for.
    await Promise.allSettled(this.story.names.map((name) => page.sync.read(name)));
    if (!this.follows) return;
    const nothing = () => {};
    for (const name of this.story.names) page.feed.subscribeCollection(name, nothing, nothing);
  }

  /** Some seconds of work. */
  live(): void {
    const turn = this.story.chance.weigh({ act: 40, weather: 2, lock: 0.8, nap: 0.4, reload: 0.8 });
    if (turn === "weather") this.turnWeather();
    else if (this.away) return;
    else if (turn === "lock") this.lock();
    else if (turn === "nap") this.nap();
    else if (turn === "reload") this.reload();
    else this.work.go();
  }

  private turnWeather(): void {
    this.weather = this.story.chance.weigh({ calm: 3, slow: 2, rough: 4, gone: 1 });
    this.say(`has a network that is ${this.weather}`);
    if (this.weather === "gone") this.page.cutStream();
  }

  private lock(): void {
    this.locked = true;
    this.away = true;
    this.page.expire();
    this.say("is no longer signed in");
    this.story.office.clock.after(1_000 + this.story.chance.upTo(20_000), () => this.unlock());
  }

  unlock(): void {
    if (!this.locked) return;
    this.locked = false;
    this.away = false;
    this.page.signIn();
    this.say("signs in again");
    void this.page.sync.flush();
  }

  private nap(): void {
    const ms = 5_000 + this.story.chance.upTo(60_000);
    this.say(`shuts the lid for ${Math.round(ms / 1000)} s`);
    this.away = true;
    this.page.nap(ms);
    this.story.office.clock.after(ms, () => {
      if (!this.locked) this.away = false;
    });
  }

  /** Whoever is asked whether to lose what is unsent mostly stays. */
  private reload(): void {
    const busy = this.page.hasUnsaved();
    if (busy && this.story.chance.happens(0.7)) return;
    this.say(busy ? "reloads and gives up what is unsent" : "reloads");
    this.story.witness.leaves(this.page, busy);
    this.page.close();
    this.page = this.open();
    this.work = new Work(this.story, this.page, (line) => this.say(line));
    void this.start();
  }
}
