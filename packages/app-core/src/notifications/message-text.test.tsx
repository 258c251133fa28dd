import { expect, it } from 'vitest';
import { messageLine, messageText } from './message-text.ts';

it.each([
  ['Don&#39;t &quot;wait&quot; &#x20AC;5', 'Don\'t "wait" €5'],
  ['&lt;b&gt;kept&lt;/b&gt;', '<b>kept</b>'],
  ['&amp;lt; and &amp;nbsp; are decoded once', '&lt; and &nbsp; are decoded once'],
  ['R&D &unknown; &', 'R&D &unknown; &'],
  ['<p>two&nbsp;<b>words</b></p>', 'two words'],
  [
    '<h2>One</h2>\n<P class="x">Two<br>Three</P><ul><li>Four</li><li>Five</li></ul>',
    'One\nTwo\nThree\nFour\nFive',
  ],
  ['typed\n\nby hand', 'typed\n\nby hand'],
  ['<p>&nbsp;</p><img src="x">', ''],
])('%j reads %j', (message, text) => {
  expect(messageText(message)).toBe(text);
  expect(messageLine(message)).toBe(text.replace(/\n+/g, ' '));
});
