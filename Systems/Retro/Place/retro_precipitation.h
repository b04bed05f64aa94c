// retro_precipitation.h
// Rain with its splashes, and snow, around whoever looks.
#pragma once
#include "Platform/Space/camera.h"
#include "Platform/Space/particles.h"
#include "Systems/Retro/Place/retro_weather.h"

class RetroPrecipitation : public Thing {
public:
    // Goes where the camera goes.
    explicit RetroPrecipitation(const Camera* camera);

    // A clear sky for rooms under a roof. `light` is how bright flat things are at present, 0 to 1.
    void set(const WeatherState& weather, double light);

protected:
    void assemble() override;
    void update(double seconds) override;

private:
    void _follow();

    Weak<const Camera> _camera;
    Particles* _rain = nullptr;
    Particles* _snow = nullptr;
    Particles* _splashes = nullptr;
};
