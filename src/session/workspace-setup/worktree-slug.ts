/*
 * Draws an adjective and an animal at random and joins them with a hyphen; each call draws anew,
 * so a name can come up again.
 */
import { randomBytes } from "../../base/random.ts";

const adjectives =
  "able amber bold brave bright brisk calm clever cosy crisp eager early fair fond fresh gentle glad golden happy keen kind light lively lucky mellow merry nimble noble proud quick quiet ready rosy sharp silent silver smart snowy spry steady sunny swift tidy warm wise witty";
const animals =
  "ant badger bat bear beaver bee bison camel cat crab crane crow deer dolphin dove duck eagle falcon ferret finch fox frog gecko goat goose hare hawk heron horse ibis jay koala lark lion lynx mole moose newt otter owl panda pony puffin rabbit raven robin seal sheep swan tiger toad trout turtle whale wolf wren yak zebra";

function choose(words: string): string {
  const all = words.split(" ");
  // Two bytes make a number from 0 to 65535, whose remainder is an index within the list: with 50
  // words, bytes 1 and 4 make 260 and pick index 10.
  const [high = 0, low = 0] = randomBytes(2);
  return all[(high * 256 + low) % all.length]!;
}

/** A name for a worktree that people can tell from others, such as "calm-otter". */
export const createWorktreeSlug = () => `${choose(adjectives)}-${choose(animals)}`;
