// Makes the game's music and effects: `sounds FOLDER`. Everything is synthesised: struck, plucked and blown
// instruments, a reverb, two scores and a table of effects. The effects are in D major like the city's music,
// so that they agree with it.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <future>
#include <map>
#include <sstream>
#include <string>
#include <vector>

namespace {

// Notes become mono waves of floats at `rate` samples a second, and a Stereo track gathers them.
// An instrument turns a pitch and a length into a Wave; add mixes it into the track at a time and
// a pan, addReverb lays echoes over the sum, and write levels the result and stores it as a WAV
// file. Music reaches add through Score, which counts in beats on a looping track; effects reach
// it through play, which reads one table row in seconds. A track needs its full length before the
// first add, which wraps at its end, and its reverb after the last.
constexpr double rate = 32000, tau = 6.283185307179586;
using Wave = std::vector<float>;

/// The same noise on every machine.
struct Noise {
  uint32_t state = 1;
  float operator()() {  // -1 to 1
    // Unsigned arithmetic may wrap, so the product just loses its upper bits. Read as signed and
    // divided by 2^31, the state spreads over -1 to 1.
    state = state * 1664525u + 1013904223u;
    return float(int32_t(state)) / 2147483648.f;
  }
};

// Each sample moves y the fraction k of the way to the input. A positive cutoff keeps k between 0
// and 1, so the filter can't run away; 180 Hz gives about 0.035. set leaves y alone, so the cutoff
// can move in mid-sound without a click, as it does in horn.
struct LowPass {
  double k, y = 0;
  explicit LowPass(double hertz) { set(hertz); }
  void set(double hertz) { k = 1 - std::exp(-tau * hertz / rate); }
  double operator()(double x) { return y += k * (x - y); }
};

/// Rings at one frequency when something excites it.
struct Resonator {
  double r, c, y1 = 0, y2 = 0;
  Resonator(double hertz, double bandwidth) { set(hertz, bandwidth); }
  // r is the share of the ringing that survives one sample: a bandwidth of 300 Hz gives about
  // 0.971. Any positive bandwidth keeps it below 1, so the ringing dies away. The last two outputs
  // stay as they are, which lets whoosh and throat retune on every sample.
  void set(double hertz, double bandwidth) {
    r = std::exp(-tau / 2 * bandwidth / rate);
    c = 2 * r * std::cos(tau * hertz / rate);
  }
  double operator()(double x) {
    // A narrow band builds up more from the same input, so 1 - r turns the input down as the band
    // narrows.
    double y = (1 - r) * x + c * y1 - r * r * y2;
    y2 = y1;
    return y1 = y;
  }
};

/// A sawtooth without the harmonics that would fold back.
struct Saw {
  double phase = 0;
  // Phase runs from 0 to 1 once per wave. One subtraction is enough to wrap it as long as the
  // pitch stays below the sample rate.
  double operator()(double hertz) {
    const double step = hertz / rate;
    phase += step;
    if (phase >= 1) phase -= 1;
    double y = 2 * phase - 1;
    // The jump from 1 to -1 is rounded over the sample on either side of it. Just after the wrap,
    // t runs from 0 to 1 and (1 - t)² is added, so at t = 0 the value is 0 instead of -1; the
    // other branch mirrors this before the wrap.
    if (phase < step) {
      double t = phase / step;
      y -= t + t - t * t - 1;
    } else if (phase > 1 - step) {
      double t = (phase - 1) / step;
      y -= t * t + t + t + 1;
    }
    return y;
  }
};

/// Rises for `attack` seconds and falls during the last `release` ones, smoothly.
double swell(double t, double seconds, double attack, double release) {
  // The lower of the two ramps wins, so a note shorter than attack plus release peaks below 1.
  // With 2 s, attack 0.5 and release 1, t = 0.25 gives x = 0.5 and a swell of 0.5, while t = 1.75
  // gives x = 0.25 and about 0.16.
  double x = std::clamp(std::min(t / attack, (seconds - t) / release), 0.0, 1.0);
  return x * x * (3 - 2 * x);
}

// Zero-filled; a fraction of a sample at the end is dropped.
Wave silence(double seconds) { return Wave(size_t(seconds * rate)); }

// ---- instruments: a pitch in hertz and how long it sounds

/// A string: noise that runs round a delay line as long as one wave.
Wave pluck(double hertz, double seconds) {
  Wave out = silence(seconds);
  // Averaging two samples delays the wave by half a sample, so the line has to be shorter by that
  // much to stay in tune.
  const double period = rate / hertz - 0.5;
  // The line holds whole samples only; an all-pass filter supplies the rest. Taking off 0.2 first
  // keeps that rest between 0.2 and 1.2. For 440 Hz the period is 72.23, the length 72, the rest
  // 0.23 and `tune` about 0.63.
  const size_t length = size_t(period - 0.2);
  const double rest = period - double(length), tune = (1 - rest) / (1 + rest);
  // Loss for one trip round the line. The string makes `hertz` trips a second, so this root brings
  // it down to a thousandth after `seconds`, or after 3.5 s if the note is longer.
  const double loss = std::pow(0.001, 1 / (hertz * std::min(seconds, 3.5)));
  Wave line(length);
  Noise noise{uint32_t(hertz * 100)};
  LowPass soft(900 + hertz * 2.5);
  for (float& x : line) x = float(soft(noise()) * 2);
  // Plucked off the middle, which thins out some harmonics.
  for (size_t i = length; i-- > length / 5;) line[i] -= 0.8f * line[i - length / 5];
  // The loop above runs backwards so that line[i - length / 5] still holds its unchanged value
  // when it is subtracted.
  double mean = 0;
  for (float x : line) mean += x / double(length);
  for (float& x : line) x -= float(mean);  // what is left of it would never die away
  double before = 0, in = 0, tuned = 0;
  for (size_t i = 0, at = 0; i < out.size(); ++i, at = (at + 1) % length) {
    const double y = line[at], damped = loss * 0.5 * (y + before);
    before = y;
    // First-order all-pass: `in` is the previous damped sample and the `tuned` on the right the
    // previous output. It delays by the fraction `rest` without changing the level, so `in` may be
    // replaced only after this line.
    tuned = tune * damped + in - tune * tuned;
    in = damped;
    line[at] = float(tuned);
    // Fades in over 3 ms (96 samples) and out over the last 0.1 s, so that neither end clicks. The
    // fades touch only the output, not what goes round the line.
    out[i] = float(y * std::min({1.0, double(i) / (0.003 * rate), double(out.size() - i) / (0.1 * rate)}));
  }
  return out;
}

Wave flute(double hertz, double seconds) {
  // The extra 0.15 s lets the note fade under the start of the next one.
  Wave out = silence(seconds + 0.15);
  Noise noise{7};
  Resonator breath(hertz * 2, 300);
  double phase = 0;
  for (size_t i = 0; i < out.size(); ++i) {
    const double t = double(i) / rate,
                 vibrato = std::clamp((t - 0.25) * 2, 0.0, 1.0) * std::sin(tau * 4.8 * t);
    // The phase is summed up sample by sample because the pitch moves; multiplying the pitch by t
    // would make the wave jump. A note starts 1.2% flat and slides up within about a tenth of a
    // second, and the vibrato comes in between 0.25 s and 0.75 s.
    phase += tau * hertz * (1 + 0.004 * vibrato - 0.012 * std::exp(-t * 40)) / rate;
    const double loud = swell(t, seconds + 0.15, 0.07, 0.2) * (1 + 0.12 * vibrato);
    // The second harmonic is multiplied by `loud` twice, so the tone gets fuller as it swells. The
    // breath is noise ringing an octave above the note.
    out[i] = float(loud * (std::sin(phase) + 0.28 * loud * std::sin(2 * phase) + 0.1 * std::sin(3 * phase) +
                           0.03 * std::sin(4 * phase) + 0.5 * breath(noise())));
  }
  return out;
}

/// Several bows a little out of tune.
Wave strings(double hertz, double seconds) {
  // With 0.7 s added and a release of 0.8 s, a note begins to fall 0.1 s before its written end
  // and overlaps the slow attack of the next, so chords melt into each other.
  Wave out = silence(seconds + 0.7);
  struct Bow {
    Saw saw;
    double hertz = 0;
  };
  // The saws start at different phases, so their jumps don't coincide at the beginning.
  std::array<Bow, 4> bows{{{{0.1}}, {{0.4}}, {{0.65}}, {{0.9}}}};
  LowPass first(500 + hertz * 1.5), second(1800);
  for (size_t i = 0; i < out.size(); ++i) {
    const double t = double(i) / rate;
    // Pitches are renewed every 64 samples, 2 ms, which is fine enough for a slow wobble and saves
    // four sines per sample. The first sample sets them too, replacing the initial 0. The outer
    // bows lie about 0.5% below and above the note.
    if (i % 64 == 0)
      for (size_t b = 0; b < bows.size(); ++b)
        bows[b].hertz =
            hertz * (1 + 0.0035 * (double(b) - 1.5) + 0.0015 * std::sin(tau * (4.3 + double(b) * 0.5) * t));
    double sum = 0;
    for (Bow& bow : bows) sum += bow.saw(bow.hertz);
    out[i] = float(0.3 * second(first(sum)) * swell(t, seconds + 0.7, 0.45, 0.8));
  }
  return out;
}

/// Grows brighter as it grows louder.
Wave horn(double hertz, double seconds) {
  Wave out = silence(seconds + 0.12);
  Saw one, two{0.37};
  // These cutoffs are placeholders: the loop sets both before the first sample goes through.
  LowPass first(100), second(100);
  for (size_t i = 0; i < out.size(); ++i) {
    const double t = double(i) / rate,
                 loud = swell(t, seconds + 0.12, 0.09, 0.18) * (0.8 + 0.2 * std::exp(-t * 3));
    const double bent = hertz * (1 - 0.015 * std::exp(-t * 30) + 0.002 * std::sin(tau * 5 * t));
    // The cutoffs follow the loudness, which ties brightness to level. At 220 Hz and `loud` 0.8
    // they are 904 and 1456 Hz; near silence they sink to 200 and 400 Hz.
    first.set(200 + hertz * 4 * loud);
    second.set(400 + hertz * 6 * loud);
    // The second saw runs 0.3% sharp, so the two drift slowly in and out of step.
    out[i] = float(0.8 * loud * second(first(one(bent) + 0.7 * two(bent * 1.003))));
  }
  return out;
}

// `ratio` multiplies the base pitch, and `decay` is the time in seconds in which the partial falls
// to about 37% of its level.
struct Partial {
  double ratio, level, decay;
};
/// Something hit: each partial dies away at its own speed. `drop` bends the pitch down at the start, `slap`
/// is the noise of the stick.
Wave struck(double hertz, double seconds, const std::vector<Partial>& partials, double drop, double slap) {
  Wave out = silence(seconds);
  Noise noise{uint32_t(hertz)};
  LowPass stick(1500 + hertz * 2);
  double bend = 0;
  for (size_t i = 0; i < out.size(); ++i) {
    const double t = double(i) / rate;
    // One phase drives all partials, so they bend together. It must not be wrapped at a full turn:
    // partials with ratios such as 1.59 would jump there. A `drop` of 0.7 starts the note at 1.7
    // times its pitch and is nearly gone after 0.1 s.
    bend += tau * hertz * (1 + drop * std::exp(-t * 35)) / rate;
    double sum = slap * stick(noise()) * std::exp(-t * 130);
    for (const Partial& p : partials)
      if (p.ratio * hertz < rate * 0.45) sum += p.level * std::sin(bend * p.ratio) * std::exp(-t / p.decay);
    // Rises within 1/1500 s, about 21 samples, and fades over the last 1/30 s, because a partial
    // may still be sounding when the wave ends. The check above leaves out partials from 14400 Hz
    // up, which lie close to the highest frequency the rate can hold.
    out[i] = float(sum * std::min({1.0, t * 1500, (seconds - t) * 30}));
  }
  return out;
}
// Decays scale with the length: the main partial falls by e⁻⁴, to about 2%, by the end. The one at
// half the pitch lasts longest and leaves a hum.
Wave bell(double hertz, double seconds) {
  const double s = seconds / 4;
  return struck(hertz, seconds,
                {{0.5, 0.3, s * 1.2},
                 {1, 1, s},
                 {1.19, 0.25, s * 0.7},
                 {2, 0.5, s * 0.5},
                 {2.74, 0.25, s * 0.3},
                 {4.1, 0.15, s * 0.15}},
                0, 0.2);
}
Wave chime(double hertz, double seconds) {
  const double s = seconds / 4;
  return struck(hertz, seconds, {{1, 1, s}, {2.76, 0.35, s * 0.4}, {5.4, 0.15, s * 0.15}}, 0, 0.1);
}
// The decays are fixed at a few hundredths of a second or less, so `seconds` sets the room and the
// final fade but not how long the knock rings.
Wave wood(double hertz, double seconds) {
  return struck(hertz, seconds, {{1, 1, 0.028}, {2.42, 0.5, 0.014}, {4.2, 0.2, 0.007}}, 0.05, 0.6);
}
Wave metal(double hertz, double seconds) {
  const double s = seconds / 5;
  return struck(hertz, seconds,
                {{1, 0.8, s},
                 {1.48, 0.6, s * 0.8},
                 {2.09, 0.7, s * 0.6},
                 {2.56, 0.4, s * 0.5},
                 {3.39, 0.4, s * 0.35},
                 {4.62, 0.3, s * 0.2}},
                0, 0.9);
}
Wave drum(double hertz, double seconds) {
  return struck(hertz, seconds, {{1, 1, seconds / 5}, {1.59, 0.35, seconds / 9}, {2.14, 0.2, seconds / 14}},
                0.7, 1.1);
}

/// Air: noise around a pitch that rises and falls.
Wave whoosh(double hertz, double seconds) {
  Wave out = silence(seconds);
  Noise noise{3};
  Resonator band(hertz, hertz);
  for (size_t i = 0; i < out.size(); ++i) {
    const double t = double(i) / rate, bow = std::sin(tau / 2 * t / seconds);
    // The pitch climbs from 0.6 to 1.6 times `hertz` in the middle and sinks back. The level
    // follows the square of the same arc, so both ends are silent.
    band.set(hertz * (0.6 + bow), hertz * 0.7);
    out[i] = float(band(noise()) * bow * bow);
  }
  return out;
}

/// Many small knocks around a pitch, fewer and fewer: rubble, straw, paper.
Wave crackle(double hertz, double seconds) {
  Wave out = silence(seconds);
  Noise noise{uint32_t(hertz)};
  Resonator low(hertz, hertz * 0.4), high(hertz * 2.3, hertz * 0.8);
  double knock = 0;
  for (size_t i = 0; i < out.size(); ++i) {
    const double left = 1 - double(i) / double(out.size());
    // Noise is spread evenly over -1 to 1, so this is true with a chance of 0.004 at the start,
    // about 128 knocks a second, thinning to none at the end. A new knock replaces what is left of
    // the previous one.
    if (std::abs(noise()) < 0.004 * left) knock = 0.3 + std::abs(noise());
    const double grain = knock * noise();
    // Halves the knock about every 86 samples, under 3 ms, so that single grains stay distinct.
    knock *= 0.992;
    out[i] = float((low(grain) + 0.6 * high(grain)) * std::sqrt(left) * 4);
  }
  return out;
}

/// A throat: a buzz through the two resonances of a vowel, gliding from "o" to "e".
Wave throat(double hertz, double seconds, double roughness, double size) {
  Wave out = silence(seconds);
  Saw cords;
  Noise noise{uint32_t(hertz * 10)};
  Resonator first(500, 90), second(900, 120);
  LowPass wobble(40);
  for (size_t i = 0; i < out.size(); ++i) {
    const double t = double(i) / rate, x = t / seconds;
    // The 40 Hz filter leaves only a slow, faint wander of the noise; the factor 12 brings it back
    // to a useful size. It can push the pitch far down, hence the floor of 20 Hz below.
    const double rough = wobble(noise()) * roughness * 12;
    const double buzz =
        cords(std::max(20.0, hertz * (1.1 - 0.35 * x + 0.1 * std::sin(tau / 2 * x) + rough * 0.3)));
    first.set((480 - 60 * x) * size, 90 * size);
    second.set((850 + 900 * x) * size, 140 * size);
    const double source = buzz * (1 + rough) + roughness * noise();
    out[i] = float((first(source) + 0.6 * second(source)) * swell(t, seconds, 0.05, seconds * 0.6));
  }
  // How much gets through the resonances depends on pitch and size, so the peak is brought to 1.5
  // to let voices and roars mix at predictable levels.
  float peak = 0;
  for (float x : out) peak = std::max(peak, std::abs(x));
  for (float& x : out) x *= 1.5f / peak;
  return out;
}
Wave voice(double hertz, double seconds) { return throat(hertz, seconds, 0.05, 1); }
Wave roar(double hertz, double seconds) { return throat(hertz, seconds, 0.7, 0.55); }

using Instrument = Wave (*)(double hertz, double seconds);

/// "F#4": the fourth octave has the A of 440 Hz.
double pitch(const std::string& note) {
  // A letter's position is its distance in semitones from C, with spaces for the black keys: F is
  // at 5 and A at 9. "F#4" gives 5 + 1 = 6, three semitones below A, so 440 · 2^(-3/12), about 370
  // Hz.
  static const std::string letters = "C D EF G A B";
  int key = int(letters.find(note[0]));
  // Only the small b is a flat; the note B is a capital, so it isn't counted.
  for (char c : note) key += c == '#' ? 1 : c == 'b' ? -1 : 0;
  return 440 * std::pow(2, (key - 9) / 12.0 + (note.back() - '4'));
}

struct Stereo {
  Wave left, right;
};

/// Adds a sound; what hangs over the end of a loop goes on at its beginning.
void add(Stereo& track, const Wave& sound, double at, double level, double pan = 0) {
  // Pan goes from -1, left, to 1, right, along a quarter circle, which keeps the combined power
  // even. In the middle both factors are 1, so `level` is unchanged; hard left gives 1.414 and 0.
  const double angle = (pan + 1) * tau / 8;
  const float left = float(level * std::cos(angle) * 1.414), right = float(level * std::sin(angle) * 1.414);
  size_t place = size_t(at * rate) % track.left.size();
  for (float x : sound) {
    track.left[place] += left * x;
    track.right[place] += right * x;
    if (++place == track.left.size()) place = 0;
  }
}

/// A hall: parallel echoes that grow dull, smeared by all-pass filters. Runs twice round a loop, so that the
/// end's echoes are there at the beginning.
void addReverb(Stereo& track, double amount, double seconds, bool loop) {
  struct Line {
    Wave buffer;
    double kept = 0.5, dull = 0;
    size_t at = 0;
  };
  // Returns only the echoes; the dry sound stays in the track. `spread` lengthens every buffer by
  // a few samples, so the two sides echo differently although they are fed the same input.
  const auto wet = [&](const Wave& in, int spread) {
    std::vector<Line> echoes, smears;
    for (int length : {811, 863, 929, 983, 1033, 1087, 1129, 1171})
      echoes.push_back({Wave(size_t(length + spread)), std::pow(0.001, length / rate / seconds)});
    // The smears take the default `kept` of 0.5. The echoes above get a gain for each trip that
    // reaches a thousandth after `seconds`: 811 samples and 1.9 s give about 0.91.
    for (int length : {401, 317, 251, 163}) smears.push_back({Wave(size_t(length + spread))});
    Wave out(in.size());
    // For a loop, round 0 plays only the last `seconds` to fill the buffers, and round 1 then goes
    // through the whole track and overwrites that output. Without a loop, round 0 is left out and
    // the buffers start empty.
    for (int round = loop ? 0 : 1; round < 2; ++round)
      for (size_t i = round ? 0 : in.size() - std::min(in.size(), size_t(seconds * rate)); i < in.size();
           ++i) {
        double sum = 0;
        for (Line& e : echoes) {
          // y is the slot itself: it has to be read as the old echo before the new input goes in.
          // The filtering sits inside the feedback, so high tones lose more on every trip.
          float& y = e.buffer[e.at];
          sum += y;
          e.dull += 0.7 * (y - e.dull);
          y = float(in[i] + e.dull * e.kept);
          if (++e.at == e.buffer.size()) e.at = 0;
        }
        for (Line& s : smears) {
          float& y = s.buffer[s.at];
          const double held = y;
          y = float(sum + held * s.kept);
          sum = held - sum;
          if (++s.at == s.buffer.size()) s.at = 0;
        }
        out[i] = float(sum);
      }
    return out;
  };
  // The mono sum is taken before either side changes, so the echoes of one side don't feed the
  // other.
  Wave both(track.left.size());
  for (size_t i = 0; i < both.size(); ++i) both[i] = 0.5f * (track.left[i] + track.right[i]);
  const Wave left = wet(both, 0), right = wet(both, 17);
  for (size_t i = 0; i < both.size(); ++i) {
    track.left[i] += float(amount * 0.04) * left[i];
    track.right[i] += float(amount * 0.04) * right[i];
  }
}

// ---- music

struct Score {
  double beat;  // seconds
  Stereo track;

  // The track gets its final length here, because add wraps at its end. 64 beats at 76 a minute
  // make about 50.5 s.
  Score(double beatsPerMinute, int beats) : beat(60 / beatsPerMinute) {
    track.left = track.right = silence(beats * beat);
  }
  /// "D5:1.5 -:.5 A4:2": notes and rests with their length in beats, one after the other.
  void line(Instrument instrument, double fromBeat, const std::string& notes, double level, double pan,
            double ring = 0) {
    std::istringstream in(notes);
    for (std::string word; in >> word;) {
      const size_t colon = word.find(':');
      const double beats = std::stod(word.substr(colon + 1));
      if (word[0] != '-')
        add(track, instrument(pitch(word.substr(0, colon)), ring ? ring : beats * beat * 0.96),
            fromBeat * beat, level, pan);
      fromBeat += beats;
    }
  }
  /// One bar per chord ("D3 A3 D4 F#4 A4"), its notes played in the order of the pattern, in eighths.
  void broken(Instrument instrument, int fromBar, const std::vector<std::string>& chords,
              const std::vector<int>& pattern, double level, double ring) {
    Noise human{5};
    for (size_t bar = 0; bar < chords.size(); ++bar) {
      std::istringstream in(chords[bar]);
      std::vector<std::string> notes;
      for (std::string note; in >> note;) notes.push_back(note);
      for (size_t i = 0; i < pattern.size(); ++i) {
        const double at = (fromBar + double(bar)) * 4 + double(i) * 0.5;
        const double accent = i == 0 ? 1 : i % 2 ? 0.62 : 0.78;
        // Each note comes up to 12 ms late and up to 10% louder or softer, as from a hand. The 1 +
        // keeps the delay from going negative, which add couldn't place. Higher strings lie
        // further right: position 0 at -0.35, position 4 at 0.13.
        add(track, instrument(pitch(notes[size_t(pattern[i])]), ring), at * beat + 0.006 * (1 + human()),
            level * accent * (1 + 0.1 * human()), -0.35 + 0.12 * pattern[i]);
      }
    }
  }
  /// One stroke per character and half beat: "x" strong, "o" soft.
  void beats(Instrument instrument, double hertz, double seconds, int fromBar, int bars,
             const std::string& pattern, double level, double pan) {
    // Made once and mixed in repeatedly, since the strokes differ only in level.
    const Wave stroke = instrument(hertz, seconds);
    for (int bar = fromBar; bar < fromBar + bars; ++bar)
      for (size_t i = 0; i < pattern.size(); ++i)
        if (pattern[i] != '.')
          add(track, stroke, (bar * 4 + double(i) * 4 / double(pattern.size())) * beat,
              level * (pattern[i] == 'x' ? 1 : 0.5), pan);
  }
};

/// A calm afternoon: a harp, later a flute over soft strings.
Stereo cityMusic() {
  Score score(76, 64);
  // Five notes each from low to high, so that a pattern may use the positions 0 to 4.
  const std::string d = "D3 A3 D4 F#4 A4", g = "G2 D3 B3 D4 G4", a = "A2 E3 A3 C#4 E4",
                    b = "B2 F#3 B3 D4 F#4", e = "E3 B3 E4 G4 B4", f = "F#3 C#4 F#4 A4 C#5";
  score.broken(pluck, 0, {d, g, d, a, b, g, a, d}, {0, 1, 2, 3, 4, 3, 2, 1}, 0.30, 2.6);
  score.broken(pluck, 8, {g, a, f, b, e, g, a, a}, {0, 2, 1, 3, 4, 2, 3, 1}, 0.30, 2.6);

  // Wide gaps in the note strings separate bars of four beats. The lengths have to add up, because
  // each note starts where the last one ended and one wrong length shifts all that follow.
  score.line(pluck, 0,
             "D5:1 F#5:1 A5:1.5 G5:.5  B5:1 A5:.5 G5:.5 D5:2  F#5:1.5 E5:.5 D5:1 E5:1  E5:2 C#5:1 A4:1", 0.42,
             0.25, 2.2);
  score.line(flute, 16, "D5:1 F#5:1 B5:1.5 A5:.5  G5:1 F#5:.5 E5:.5 D5:2  E5:1.5 F#5:.5 E5:1 C#5:1  D5:3 -:1",
             0.17, 0.2);
  score.line(flute, 32, "B5:1.5 A5:.5 G5:1 B5:1  A5:1.5 G5:.5 E5:2  F#5:1 A5:1 C#6:1.5 B5:.5  B5:3 A5:1",
             0.15, 0.2);
  score.line(
      flute, 48,
      "G5:1.5 F#5:.5 E5:1 G5:1  F#5:.5 G5:.5 F#5:.5 E5:.5 D5:2  E5:1 F#5:.5 E5:.5 C#5:1 E5:1  A4:3 -:1", 0.16,
      0.2);
  score.line(pluck, 48, "B4:2 G4:2  A4:2 B4:2  C#5:2 A4:2  E4:1 A4:1 C#5:1 E5:1", 0.25, 0.4, 2);

  // Both string parts fill beats 16 to 64. The tail of the last chord runs over the end and is
  // heard under the opening of the next time round.
  score.line(strings, 16, "F#3:4 G3:4 E3:4 F#3:4  B3:4 C#4:4 A3:4 D4:4  G3:4 B3:4 C#4:4 A3:4", 0.13, -0.5);
  score.line(strings, 16, "B3:4 B3:4 C#4:4 A3:4  D4:4 E4:4 C#4:4 F#4:4  B3:4 D4:4 E4:4 E4:4", 0.11, 0.5);

  score.beats(drum, 88, 0.7, 0, 16, "x..o..o.", 0.16, -0.1);
  score.beats(crackle, 5200, 0.09, 4, 12, "..o...o.", 0.10, 0.45);
  addReverb(score.track, 0.5, 1.9, true);
  return score.track;
}

/// Banners on the road: drums and horns, the strings wide behind them.
Stereo mapMusic() {
  Score score(84, 64);
  const std::string d = "D3 A3 D4 F4 A4", bb = "Bb2 F3 Bb3 D4 F4", c = "C3 G3 C4 E4 G4", f = "F2 C3 A3 C4 F4",
                    g = "G2 D3 G3 Bb3 D4", a = "A2 E3 A3 C#4 E4";
  score.broken(pluck, 0, {d, d, bb, c, d, f, g, a, f, c, d, bb, g, d, c, a}, {0, 1, 2, 1, 3, 1, 2, 1}, 0.27,
               1.6);

  score.line(horn, 0, "D4:1.5 D4:.5 A4:2  F4:1 E4:.5 F4:.5 D4:2  D4:1.5 F4:.5 Bb4:1 A4:1  G4:1.5 F4:.5 E4:2",
             0.27, -0.2);
  score.line(horn, 16, "D4:1.5 E4:.5 F4:1 A4:1  C5:2 A4:2  Bb4:1.5 A4:.5 G4:1 F4:1  E4:3 -:1", 0.27, -0.2);
  score.line(horn, 32, "A4:1.5 A4:.5 C5:2  G4:1.5 A4:.5 G4:1 E4:1  F4:1.5 G4:.5 A4:2  F4:2 D5:2", 0.26, -0.2);
  score.line(horn, 48, "D5:1.5 C5:.5 Bb4:1 A4:1  A4:1.5 G4:.5 F4:1 D4:1  E4:1 G4:1 C5:1 G4:1  A4:3 -:1", 0.27,
             -0.2);
  score.line(horn, 32,
             "F4:2 A4:2  E4:2 C4:2  D4:2 F4:2  D4:2 F4:2  G4:2 G4:2  F4:2 D4:2  C4:2 E4:2  E4:3 -:1", 0.14,
             0.35);

  // The first note lasts two bars because the harp's first two chords are the same; after that the
  // strings change with every bar.
  score.line(strings, 0, "D3:8 Bb2:4 C3:4 D3:4 F3:4 G3:4 A2:4 F3:4 C3:4 D3:4 Bb2:4 G2:4 D3:4 C3:4 A2:4", 0.19,
             -0.4);
  score.line(strings, 0, "A3:8 F3:4 G3:4 A3:4 C4:4 D4:4 C#4:4 C4:4 G3:4 A3:4 F3:4 D3:4 A3:4 G3:4 E3:4", 0.13,
             0.1);
  score.line(strings, 32, "A4:4 G4:4 F4:4 D5:4 Bb4:4 A4:4 G4:4 C#5:4", 0.10, 0.5);

  score.beats(drum, 62, 0.9, 0, 16, "x..ox.o.", 0.34, 0);
  score.beats(drum, 130, 0.4, 4, 12, "....o..o", 0.16, 0.4);
  score.beats(crackle, 2300, 0.14, 0, 16, "..o...oo", 0.09, -0.4);
  addReverb(score.track, 0.55, 2.4, true);
  return score.track;
}

// ---- effects

struct Effect {
  std::string file;
  double loudness;      // 1: like most
  double hall;          // how much reverb
  // Commas separate the strokes. A row may be split over several literals, which the compiler
  // joins, so a piece that isn't the last has to end in a comma. Levels matter only against each
  // other, since write levels the whole file.
  std::string strokes;  // when, instrument, note, seconds and, if not 1, level
};

const std::vector<Effect> effects = {
    // the tap on a button, heard thousands of times: short, dry and soft
    {"2000", 0.45, 0.05, "0 wood A5 .12, 0 wood D5 .12 .5"},

    // the five cultures
    {"2001", 1, 0.6,
     "0 drum D2 1, 0 horn D3 .8, .8 horn A3 .5, 1.3 horn D4 1.3, 1.3 drum D2 1, 1.3 horn A3 1.3 .6"},
    {"4005", 1, 0.4,
     "0 pluck D4 2, .2 pluck F#4 2, .4 pluck A4 2, .6 flute D5 .35 .5, .95 flute E5 .2 .5, "
     "1.15 flute F#5 1 .5, 1.15 pluck D3 2, 1.15 pluck A3 2"},
    {"2003", 1, 0.4,
     "0 pluck D4 1, .18 pluck Eb4 1, .36 pluck F#4 1, .54 pluck G4 1, .72 pluck A4 1.6, "
     "1.08 pluck G4 1, 1.26 pluck F#4 1, 1.44 pluck D4 1.8, 0 drum D3 .5 .6, .54 drum A3 .3 .4, "
     ".72 drum D3 .5 .6, 1.44 drum D3 .5 .6"},
    {"2004", 1, 0.5,
     "0 pluck D5 1.6, .3 pluck B4 1.6, .6 pluck A4 1.6, .75 pluck B4 1.6, 1.1 pluck E4 2, "
     "1.1 pluck A3 2 .7, 1.1 chime E6 2 .15"},
    {"2005", 1, 0.4,
     "0 drum D2 .6, .3 drum D2 .6 .5, .6 drum D2 .6, .9 drum D2 .6 .5, 1.2 drum D2 .8, "
     ".3 flute A4 .3 .6, .6 flute C5 .3 .6, .9 flute D5 1.1 .6, 0 crackle C8 1.6 .2"},

    // buildings under the finger
    {"2006", 1, 0.5, "0 horn D4 .25, .25 horn F#4 .25, .5 horn A4 .8, .5 horn D4 .8 .6, .5 drum D2 .8"},
    {"2007", 0.8, 0.2, "0 wood A3 .2, .16 wood A3 .2, .4 pluck D4 1.2 .6, .4 pluck F#4 1.2 .6"},
    {"2008", 0.9, 0.4, "0 crackle D4 .5 .5, .35 drum A1 .8, .38 metal D4 .6 .15"},
    {"2009", 0.9, 0.6, "0 horn A3 .35, .4 horn A3 .9"},
    {"2010", 0.9, 0.3,
     "0 drum D3 .3 .5, .1 drum D3 .3 .6, .2 drum D3 .3 .8, .3 drum D2 .7, .3 metal A4 .7 .25"},
    {"2011", 0.8, 0.2, "0 pluck D3 .25, .02 whoosh A6 .3 .8, .3 wood D3 .3 1.2"},
    {"2012", 0.8, 0.2,
     "0 wood D4 .2, .11 wood A3 .2 .8, .22 wood D4 .2, .5 wood D4 .2, .61 wood A3 .2 .8, "
     ".72 wood D4 .2"},
    {"2013", 0.9, 0.3, "0 crackle A3 .5 .7, .45 drum D2 .6, .5 whoosh D5 .5 .8"},
    {"2014", 0.8, 0.3, "0 metal D5 .9, .28 metal D5 .5 .5, .56 metal D5 1.1"},
    {"2015", 0.9, 0.6, "0 bell D4 3, .9 bell A3 3.4 .8"},
    {"2016", 1, 0.5, "0 drum D2 .8, 0 horn D3 .9, 0 horn A3 .9 .8, 0 horn D4 .9 .7"},
    {"2017", 0.8, 0.4,
     "0 pluck D4 1.5, .1 pluck A4 1.5, .2 pluck B4 1.5, .3 chime E5 1.8 .5, .45 chime A5 1.8 .4"},
    {"2018", 0.8, 0.2, "0 crackle A7 .6, .25 pluck A3 .9 .6, .4 pluck D4 .9 .6"},
    {"2019", 0.85, 0.2, "0 wood F#3 .3, 0 crackle D6 .25 .5, .35 wood F#3 .3, .35 crackle D6 .25 .5"},
    {"2020", 0.85, 0.3, "0 metal A6 .3 .4, 0 crackle D5 .4, .35 metal A6 .3 .4, .35 crackle D5 .5"},
    {"2021", 0.8, 0.3,
     "0 chime E6 .5 .5, .07 chime A6 .5 .5, .2 chime F#6 .5 .4, .25 pluck D4 1, .4 pluck A4 1"},
    {"2022", 1, 0.7,
     "0 strings D3 1.6, 0 strings A3 1.6, .1 strings F#4 1.5, .1 pluck D4 2, .2 pluck F#4 2, "
     ".3 pluck A4 2, .4 pluck D5 2, .5 bell D5 2.4 .6"},
    {"2023", 0.8, 0.4, "0 pluck A4 1.4, .2 pluck F#4 1.4, .4 pluck D4 1.8"},

    // work, mail and troops
    {"2024", 0.85, 0.2, "0 wood D4 .25, .2 wood D4 .25, .4 wood F#4 .25, .4 metal D6 .3 .15"},
    {"2025", 0.85, 0.3, "0 drum D3 .5, 0 pluck D4 1.2, .15 pluck A4 1.2"},
    {"2027", 0.8, 0.4, "0 crackle C8 .25 .5, .12 chime A5 1.2, .27 chime D6 1.6"},
    {"2028", 0.8, 0.2, "0 voice D3 .3, .3 wood A4 .2 .5"},
    {"2029", 0.9, 0.3,
     "0 drum A2 .3, 0 crackle D6 .12 .4, .3 drum A2 .3, .3 crackle D6 .12 .4, .6 voice A2 .35 .8, "
     ".6 metal E5 .5 .2"},
    {"2030", 0.85, 0.2, "0 pluck A2 .25, .15 pluck A2 .25, .02 whoosh A6 .3 .7, .17 whoosh A6 .35 .7"},
    {"2031", 0.9, 0.2,
     "0 wood A3 .2, .09 wood D4 .2, .2 wood F#3 .2, .4 wood A3 .2, .49 wood D4 .2, .6 wood F#3 .2, "
     ".7 horn D4 .5 .5"},
    {"2032", 0.9, 0.3, "0 crackle D4 .6 .7, .5 drum A1 .9, .55 crackle A4 .5 .5"},
    {"2033", 1, 0.5,
     "0 pluck D4 1.6, .1 pluck F#4 1.6, .2 pluck A4 1.6, .3 pluck D5 2, .3 chime D6 2 .4, "
     ".3 horn D4 .9 .4, .3 horn F#4 .9 .4"},
    {"2035", 0.9, 0.5, "0 chime D5 1.4, .12 chime F#5 1.4, .24 chime A5 1.4, .36 chime E6 2 .8"},
    {"2036", 0.8, 0.15, "0 voice F#3 .16, .18 voice D3 .32"},

    // harvests
    {"4001", 0.85, 0.2, "0 wood A3 .3, .13 wood F#3 .3, .24 wood D4 .3, .4 wood D3 .4 1.2"},
    {"4002", 0.8, 0.2, "0 crackle A7 .5, .1 crackle D7 .5 .7, .2 pluck D4 .8 .6, .3 pluck A4 .8 .6"},
    {"4003", 0.85, 0.25, "0 crackle D5 .6, 0 drum D3 .3 .5, .18 crackle A4 .6, .18 drum A2 .3 .5"},
    {"4004", 0.75, 0.3,
     "0 chime D6 .5, .06 chime A6 .5, .13 chime F#6 .5, .19 chime B6 .5, .27 chime E6 .5, "
     ".36 chime A6 .8"},

    // events
    {"5001", 1, 0.7,
     "0 strings D3 2.4, 0 strings A3 2.4, .4 strings F#4 2.2, .5 pluck D4 2, .62 pluck A4 2, "
     ".74 pluck D5 2, .86 pluck F#5 2, 1 bell D5 3 .6, 1 drum D2 1.2"},
    {"5002", 1, 0.5,
     "0 horn D4 .16, .18 horn F#4 .16, .36 horn A4 .16, .54 horn D5 1, .54 horn F#4 1 .6, "
     ".54 chime D6 2 .4, .54 drum D2 .9"},
    {"5003", 1.05, 0.6,
     "0 horn A3 .18, .2 horn A3 .18, .4 horn A3 .18, .6 horn D4 .7, 1.3 horn B3 .3, "
     "1.3 horn G4 .3 .7, 1.65 horn D4 1.6 .8, 1.65 horn F#4 1.6 .8, 1.65 horn A4 1.6, .6 drum D2 .8, "
     "1.3 drum G2 .8, 1.65 drum D2 1.4, 1.65 bell D5 2.6 .4, 1.65 strings D3 1.4"},
    {"5004", 0.95, 0.7,
     "0 horn A3 .7, .75 horn F3 .7, 1.5 horn D3 1.7, 1.5 strings D3 1.5, 1.5 strings F3 1.5, "
     "0 drum D2 1, 1.5 drum A1 1.6"},
    {"5005", 1, 0.5,
     "0 horn D3 .3, .3 horn A3 1.1, 0 drum D2 .6, .3 drum D2 .6, .75 drum D2 .5 .7, .9 drum D2 .5 .8, "
     "1.05 drum D2 .9"},
    {"5006", 1.05, 0.8,
     "0 drum D2 1.2, 0 strings D3 2.6, 0 strings A3 2.6, .3 horn D4 .5, .8 horn E4 .5, "
     "1.3 horn F#4 1.6, 1.3 horn A4 1.6 .8, 1.3 strings F#4 1.6, 1.3 drum D2 1.4, 1.3 bell D5 3 .5, "
     "1.5 chime A6 1.5 .2, 1.65 chime D7 1.5 .2"},
    {"5007", 0.85, 0.5, "0 drum D2 .7, .35 drum D2 .7, .7 drum A1 1, .5 roar D2 1.3"},
    {"5008", 0.9, 0.9, "0 bell D4 3, .3 bell Eb4 3 .6, .6 bell A4 3 .5, 0 strings D2 2, 0 strings Ab2 2 .6"},
    {"5009", 1, 0.6, "0 whoosh A3 .6 1.6, .5 whoosh A3 .6 1.6, .6 roar A2 1.6, .6 roar E3 1.3 .5"},
    {"5010", 1, 0.5, "0 roar A1 1.7, .05 roar C2 1.5 .8, 1.3 drum A1 .9"},
    {"5011", 1, 0.4,
     "0 drum D2 .5, .25 drum A2 .4 .7, .37 drum A2 .4 .7, .5 drum D2 .5, .75 drum A2 .4 .7, "
     "1 drum D2 .9, 1 voice A2 .6 .7, 1.02 voice C3 .6 .6, 1.04 voice E3 .55 .5"},
    {"5012", 0.85, 0.3,
     "0 chime A6 .6 .4, .25 chime D7 .6 .3, .5 chime A6 .6 .4, .75 chime D7 .6 .3, 0 wood D4 .2, "
     ".25 wood A3 .2, .5 wood D4 .2, .75 wood A3 .2, 1 pluck D4 1"},
    {"5013", 1, 0.8,
     "0 horn D3 2, 0 horn A3 2 .8, 0 horn D4 2 .7, .1 horn F#4 1.9 .6, 0 drum D2 1.2, .7 drum D2 1.2, "
     "0 bell D4 3 .5"},

    // line battles: a line holds; a soldier falls; towers and skills
    {"2026", 0.7, 0.2, "0 pluck D4 .5, .07 pluck A4 .7"},
    {"atk", 0.35, 0.1, "0 metal D5 .2 .5, 0 crackle D5 .1 .5"},
    {"gongbing_attack1", 0.45, 0.1, "0 pluck D3 .2, .02 whoosh A6 .25 .8"},
    {"bubing_attack3", 0.9, 0.3,
     "0 horn D4 .3, .3 horn A4 .6, 0 drum D2 .4, .2 drum D2 .4 .7, .4 drum D2 .6, .5 voice A2 .5 .7"},
    {"train_qibing", 0.9, 0.3,
     "0 horn A4 .2, .2 horn D5 .5, 0 wood A3 .2, .09 wood D4 .2, .2 wood F#3 .2, .4 wood A3 .2, "
     ".49 wood D4 .2, .6 wood F#3 .2"},
    {"pearl_normalAtk", 0.8, 0.2,
     "0 pluck D3 .2, .06 pluck A2 .2, .12 pluck D3 .2, .02 whoosh A6 .5, .1 whoosh D6 .5 .8"},
};

Stereo play(const Effect& effect) {
  // An instrument named in the table has to be listed here; at() throws on an unknown name.
  static const std::map<std::string, Instrument> instruments = {
      {"pluck", pluck}, {"flute", flute}, {"strings", strings}, {"horn", horn}, {"bell", bell},
      {"chime", chime}, {"wood", wood},   {"metal", metal},     {"drum", drum}, {"whoosh", whoosh},
      {"roar", roar},   {"voice", voice}, {"crackle", crackle}};
  struct Stroke {
    double at;
    Wave wave;
    double level = 1;
  };
  std::vector<Stroke> strokes;
  double seconds = 0;
  std::istringstream in(effect.strokes);
  for (std::string text; std::getline(in, text, ',');) {
    std::istringstream words(text);
    std::string instrument, note;
    double at, length, level;
    words >> at >> instrument >> note >> length;
    // The level is optional. When it is missing the read fails and gives no usable number, so 1 is
    // set here.
    if (!(words >> level)) level = 1;
    strokes.push_back({at, instruments.at(instrument)(pitch(note), length), level});
    seconds = std::max(seconds, at + length);
  }
  Stereo track;
  // Leaves room for the tails that instruments add and for the reverb; without it add would wrap
  // them round to the beginning. "2001" ends its last note at 2.6 s and has a hall of 0.6, so the
  // track lasts 4.3 s, and its echoes need 1.44 s.
  track.left = track.right = silence(seconds + 0.8 + effect.hall * 1.5);
  for (const Stroke& s : strokes) add(track, s.wave, s.at, s.level);
  addReverb(track, effect.hall, 0.6 + effect.hall * 1.4, false);
  return track;
}

// ---- files

/// The mean square of the loudest 0.1 s; deep sounds count less, as they do for the ear.
double loudness(const Wave& wave) {
  LowPass deep(180);
  double loudest = 0, sum = 0;
  const size_t window = size_t(rate / 10);
  for (size_t i = 0; i < wave.size(); ++i) {
    // Takes away 0.8 of everything below roughly 180 Hz, so a deep drum is measured as quieter
    // than it is and ends up louder in the file.
    const double x = wave[i] - 0.8 * deep(wave[i]);
    sum += x * x;
    if ((i + 1) % window == 0) {
      loudest = std::max(loudest, sum / double(window));
      sum = 0;
    }
  }
  // What is left after the last full window is still divided by a whole window, so a short
  // remainder can't pass for a loud moment, and a wave shorter than 0.1 s still gets a value.
  return std::max(loudest, sum / double(window));
}

/// 16 bits; levelled to the wanted loudness, with peaks rounded off rather than cut.
bool write(const std::filesystem::path& path, Stereo track, int channels, double level) {
  // loudness gives a mean square, hence the root. One gain, taken from the louder side, serves
  // both and keeps the balance between them.
  const double gain = level / std::sqrt(std::max(loudness(track.left), loudness(track.right)));
  const auto round = [&](float x) {
    const double y = std::abs(x * gain), knee = 0.5;
    // Up to 0.5 the sample stays as it is; above that it bends smoothly towards 0.85, which it
    // can't pass, so the 16-bit value can't overflow. 0.85 becomes about 0.77, and 1.2 about 0.84.
    const double kept = y < knee ? y : knee + 0.35 * std::tanh((y - knee) / 0.35);
    return int16_t(std::lround(std::copysign(kept, x) * 32767));
  };
  std::vector<int16_t> samples;
  for (size_t i = 0; i < track.left.size(); ++i) {
    samples.push_back(round(track.left[i]));
    if (channels == 2) samples.push_back(round(track.right[i]));
  }
  // Music keeps its exact length, or the loop would lose time. At least one sample stays.
  if (channels == 1)  // an effect: without the silence behind it
    while (samples.size() > 1 && std::abs(samples.back()) < 60) samples.pop_back();

  std::ofstream out(path, std::ios::binary);
  // The type of the value decides how many bytes are written, so the casts below are part of the
  // format. Bytes go out in the machine's own order, and WAV wants the lowest first, so this
  // relies on a little-endian machine.
  const auto put = [&](auto value) { out.write(reinterpret_cast<const char*>(&value), sizeof value); };
  const uint32_t bytes = uint32_t(samples.size() * 2), perSecond = uint32_t(rate) * uint32_t(channels) * 2;
  out << "RIFF";
  // The size counts everything after itself: 4 bytes for "WAVE", 24 for the format block, 8 for
  // the head of the data block, then the samples.
  put(bytes + 36);
  out << "WAVEfmt ";
  put(uint32_t(16));
  put(uint16_t(1));
  put(uint16_t(channels));
  put(uint32_t(rate));
  put(perSecond);
  put(uint16_t(channels * 2));
  put(uint16_t(16));
  out << "data";
  put(bytes);
  out.write(reinterpret_cast<const char*>(samples.data()), bytes);
  // Reports a failed opening as well, since the stream keeps its error state and the writes in
  // between do nothing.
  if (!out.flush()) std::fprintf(stderr, "%s can't be written\n", path.c_str());
  return bool(out);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::fprintf(stderr, "usage: sounds FOLDER\n");
    return 2;
  }
  const std::filesystem::path folder = arguments[1];
  std::error_code ignored;
  // An error isn't handled here: if the folder can't be used, the writes fail and report it.
  std::filesystem::create_directories(folder, ignored);
  // The two scores are rendered on threads of their own while this one makes the effects. They
  // share only constants and the folder's name, which is declared earlier and so outlives both
  // futures.
  auto city = std::async(std::launch::async,
                         [&] { return write(folder / "1001_citymusic.wav", cityMusic(), 2, 0.15); });
  auto map = std::async(std::launch::async,
                        [&] { return write(folder / "1002_mapmusic.wav", mapMusic(), 2, 0.13); });
  bool good = true;
  // &= evaluates its right side even after a failure, so one file that can't be written doesn't
  // keep the others from being made.
  for (const Effect& effect : effects)
    good &= write(folder / (std::string(effect.file) + ".wav"), play(effect), 1, 0.16 * effect.loudness);
  // get waits for the music. If the city fails, the map's get is skipped, but its future still
  // waits for the thread when it is destroyed.
  return city.get() && map.get() && good ? 0 : 1;
}
