/** Keeps the end of what a program writes, where it tells what went wrong, however much it writes. */
export class OutputTail {
  readonly #longest: number;
  #text = '';

  constructor(longest: number) {
    this.#longest = longest;
  }

  readonly add = (text: string): void => {
    this.#text += text;
    // Cutting at each piece would copy the whole text every time.
    if (this.#text.length > 2 * this.#longest) this.#text = this.text;
  };

  get text(): string {
    return this.#text.slice(-this.#longest);
  }
}
