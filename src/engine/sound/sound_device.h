// What makes sounds heard. Until it is opened, and where there is none, sounds play silently: their
// positions follow the clock in either case.
#pragma once

#include <functional>
#include <memory>
#include <vector>

struct ALCdevice_struct;

namespace engine {

class SoundDevice {
 public:
  // False when the machine has none. Tests may bring one of their own.
  static bool open(ALCdevice_struct* device = nullptr, const int* attributes = nullptr);
  static void close();
  static bool isOpen();

  // While the application is paused, sounds stand still. That is no end for any of them.
  static void suspend(bool suspended);
  // Seconds of real time, without those in which it was suspended.
  static double time();

  // Gives the device what it will play next; the frame does it.
  static void supply();
};

// One sound on its way to the device, read piece by piece a little ahead. Silent without a device.
class Voice {
 public:
  // Gives up to that many frames of 16-bit samples; fewer mean the end.
  using Read = std::function<int64_t(int16_t* samples, int64_t frames)>;

  Voice(int channels, int rate, Read read);
  ~Voice();  // cuts it off
  Voice(const Voice&) = delete;
  Voice& operator=(const Voice&) = delete;

  void setGain(float gain);
  void setPaused(bool paused);

  // Goes on until all of it has been heard.
  static void letEnd(std::unique_ptr<Voice> voice);

 private:
  friend class SoundDevice;
  void supply();
  void follow(bool hasNews = false);
  void leaveDevice();

  const int channels_, rate_;
  const Read read_;
  unsigned source_ = 0;  // 0 without a device
  std::vector<unsigned> idleBuffers_;
  bool isRead_ = false;  // to its end
  bool isPaused_ = false;
};

}  // namespace engine
