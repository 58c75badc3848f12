import { type Contract, campDates } from "../../../../../contracts";
import { isDay } from "../../base/dates";
import { ctIsCast } from "./contract";
import { ctFilms } from "./deals";
import { ctSays } from "./holes";
import { castRoundsOf } from "./performer";

/** When the first film of a contract with an advertiser is made, as the schedule reckons: "2026-09-01 ~ 2026-09-10". */
export function ctFilming(contract: Contract): string {
  const [round] = ctFilms(contract);
  return round ? campDates(round).shoot : "";
}

/**
 * When the filming is by now, where it no longer has the day of its contract. That names one day of it, which may have been
 * agreed on with the other side.
 */
export function ctFilmingMoved(contract: Contract): string {
  const { shootDate } = contract;
  if (!isDay(shootDate) || !ctSays(contract, "shootDate")) return "";
  const films = (ctIsCast(contract) ? castRoundsOf(contract) : ctFilms(contract)).map(campDates);
  const isOn = films.some(
    ({ shootFrom, shootTo }) => shootDate >= shootFrom && (!shootTo || shootDate <= shootTo),
  );
  return isOn ? "" : (films[0]?.shoot ?? "");
}
