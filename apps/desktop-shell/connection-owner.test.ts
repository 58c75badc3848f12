/*
 * Feeds made-up system listings to the reader of each platform and checks its verdict on one
 * connection, without running any system tool. The listings are built so that the listener, the
 * caller's own end and a neighbouring connection sit beside the one that counts. The verdict has
 * three values: true, false, and undefined where the listing does not settle it.
 */
import { expect, it } from "vitest";
import { SYSTEMS } from "./connection-owner";

/**
 * In the Linux tables these ports appear in hexadecimal: 4174 is 104E and 50123 is C3CB. The near
 * miss there ends in C3CC, one port further.
 */
const CONNECTION = { port: 4174, from: 50123 };

/** As the kernel lists them: who listens, the caller's end, another caller's connection, and the one in question. */
const linux = (uid: number, inode = 41234) => [
  `  sl  local_address rem_address   st tx_queue rx_queue tr tm->when retrnsmt   uid  timeout inode
   0: 0100007F:104E 00000000:0000 0A 00000000:00000000 00:00000000 00000000  1001        0 30000 1 0000000000000000 100 0 0 10 0
   1: 0100007F:C3CB 0100007F:104E 01 00000000:00000000 00:00000000 00000000  1000        0 41233 1 0000000000000000 20 4 30 10 -1
   2: 0100007F:104E 0100007F:C3CC 01 00000000:00000000 00:00000000 00000000  1001        0 41200 1 0000000000000000 20 4 30 10 -1`,
  `  sl  local_address                         remote_address                        st tx_queue rx_queue tr tm->when retrnsmt   uid  timeout inode
   0: 0000000000000000FFFF00000100007F:104E 0000000000000000FFFF00000100007F:C3CB 01 00000000:00000000 00:00000000 00000000 ${String(uid).padStart(5)}        0 ${inode} 1 0000000000000000 20 4 30 10 -1`,
];

/**
 * Only a line with an arrow from 4174 to 50123 counts. The bare listener has no arrow and the
 * caller's line runs the other way, so the caller's line alone leaves the decision to the list of
 * accounts.
 */
const lsof = "p613\nf12\nn127.0.0.1:4174\nf15\nn127.0.0.1:4174->127.0.0.1:50123\n";
const caller = "p700\nf20\nn127.0.0.1:50123->127.0.0.1:4174\n";

/**
 * Program 9000 listens throughout while the given one holds the connection, so a verdict based on
 * the listener would fail the first Windows case. Translated headings and CRLF endings must not
 * disturb the match.
 */
const netstat = (pid: number) =>
  `
활성 연결

  프로토콜  로컬 주소              외부 주소              상태            PID
  TCP    0.0.0.0:135            0.0.0.0:0              LISTENING       1160
  TCP    127.0.0.1:4174         0.0.0.0:0              LISTENING       9000
  TCP    127.0.0.1:4174         127.0.0.1:50123        ESTABLISHED     ${pid}
  TCP    127.0.0.1:50123        127.0.0.1:4174         ESTABLISHED     700
  UDP    0.0.0.0:5353           *:*                                    2210
`.replaceAll("\n", "\r\n");
/**
 * Commas inside the quotes, in a program's name and in the sizes, must not shift the columns. Only
 * sessions 0 and 1 occur here; the next list adds session 2, a second person.
 */
const alone = `"System Idle Process","0","Services","0","8 K"
"System","4","Services","0","144 K"
"svchost.exe","1160","Services","0","12,345 K"
"bridge, old.exe","613","Console","1","45,678 K"
"node.exe","700","Console","1","98,765 K"
`.replaceAll("\n", "\r\n");
const shared = `${alone}"bridge.exe","9000","RDP-Tcp#3","2","45,678 K"\r\n`;

it.each([
  ["linux", "one's own", linux(1000), true],
  ["linux", "another person's", linux(1001), false],
  ["linux", "a service", linux(998), true],
  ["linux", "a service with an account for the time it runs", linux(61200), true],
  ["linux", "nobody's yet", linux(0, 0), undefined],
  ["linux", "on a system that tells nothing", ["", ""], undefined],
  ["darwin", "one's own", [lsof + caller, "    0\n  501\n 1000\n"], true],
  ["darwin", "a service", [caller, "    0\n   65\n 1000\n 1000\n4294967294\n"], true],
  ["darwin", "perhaps another person's", [caller, "    0\n  501\n 1000\n"], undefined],
  ["darwin", "on a system that tells nothing", ["", ""], undefined],
  ["win32", "one's own", [netstat(613), shared], true],
  ["win32", "another person's", [netstat(9000), shared], false],
  ["win32", "a service", [netstat(1160), shared], true],
  ["win32", "the system's own web server, for whomever", [netstat(4), shared], false],
  ["win32", "the system's own web server, with nobody else there", [netstat(4), alone], true],
  ["win32", "a program that has ended", [netstat(0), shared], undefined],
  ["win32", "on a system that tells nothing", [netstat(613), ""], undefined],
] as const)("knows on %s a program that is %s", (system, _, told, trusted) => {
  // The caller is program 700 in session 1, under account 1000. On macOS, 65 and 4294967294 fall
  // outside the range for people, which leaves 1000 alone and gives true; an added 501 makes it
  // undefined.
  expect(SYSTEMS[system].isTrusted(told, CONNECTION, { uid: 1000, pid: 700 })).toBe(trusted);
});
