/** Something that must stay fast. A file below this folder may export one or several as `measurement`. */
export interface Measurement<Input = unknown> {
  name: string;
  /** Makes what `run` and the reference work on; its time does not count. Those of a file with the same one share it. */
  setUp(): Input | Promise<Input>;
  run(input: Input): unknown;
  /** What counts is not how long `run` and the reference take but the milliseconds that they answer. */
  answersTime?: true;
  limit:
    | { milliseconds: number }
    /** Memory, which `run` answers. */
    | { megabytes: number }
    /** A share, which `run` answers. */
    | { percent: number }
    /** `run` may take so many times as long as `reference` with the same input. */
    | { times: number; reference(input: Input): unknown };
  tearDown?(input: Input): void | Promise<void>;
}
