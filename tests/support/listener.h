// Hears what the engine plays, without a loudspeaker.
#pragma once

struct ALCdevice_struct;

class Listener {
 public:
  explicit Listener(int rate = 8000);
  ~Listener();
  Listener(const Listener&) = delete;

  // Takes the next stretch of sound from the device, and answers its loudest moment, 0..1.
  float loudness(double seconds);

 private:
  int rate_;
  ALCdevice_struct* device_;
};
